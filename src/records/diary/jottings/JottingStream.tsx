import { PenLine } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { toast } from 'sonner'
import { useStore } from 'zustand'
import { useAuth } from '@/auth/useAuth'
import { rowKeyOf } from '@/chat/engine/messages/messageIds'
import { routeScopeKey } from '@/chat/engine/scopeKeys'
import { ChatView } from '@/chat/screen/ChatView'
import { MessageShareSheet } from '@/chat/screen/messages/selection/MessageShareSheet'
import type { MessageSelection } from '@/chat/screen/messages/selection/useMessageSelection'
import { appRouter } from '@/core/navigation/appRouter'
import { useOnboardingStore } from '@/shell/launch/onboardingStore'
import { useVirtualRows } from '@/ui/lists/useVirtualRows'
import { ChatMessagesSkeleton } from '@/ui/page/ChatPageSkeleton'
import { DayLine, useDayHeadings } from './DayLine'
import { FirstNoteGuide } from './guide/FirstNoteGuide'
import { noticeSavedNote } from './guide/noticeSavedNote'
import { NotesComposerLink, type NotesComposerHandle } from './NotesComposerLink'
import { NotesSelectionBar } from './select/NotesSelectionBar'
import { selectionByRow, storedIds } from './select/selectionByRow'
import { useAllPictures } from './useAllPictures'
import { useJottings } from './useJottings'
import { useLinkedNote } from './useLinkedNote'
import { useTodayLink } from './useTodayLink'
import './jottings.css'

const ATTACH_ENTRIES = [{ label: '写日记', icon: PenLine, run: () => appRouter.push('/create-diary') }]

const WAITING = (
  <div className="mb-auto">
    <ChatMessagesSkeleton />
  </div>
)

interface JottingStreamProps {
  /** Shows a guide to new users while there are no jottings. */
  hasGuide?: boolean
  selection: MessageSelection
}

/** The list of all the user's jottings, newest last, with the composer below it. */
export function JottingStream({ hasGuide = false, selection: rowSelection }: JottingStreamProps) {
  const userId = useAuth().user?.id
  const draftKey = routeScopeKey('/notes')
  const { manager, conversation, failure } = useJottings({
    draftKey,
    syncs: true,
    onNoteSaved: (note) => noticeSavedNote(userId, note),
  })
  const { messages, hasMore, loadMore, turnSignal } = conversation
  const selection = selectionByRow(rowSelection, messages)
  const rows = useVirtualRows(messages, {
    keyOf: rowKeyOf,
    idOf: ({ id }) => id,
    idAttribute: 'data-message-id',
    onTop: () => loadMore?.(),
  })
  const headings = useDayHeadings(rows.drawn)
  const openPicture = useAllPictures(messages, rows.drawn)
  const followTurn = useEffectEvent(() => rows.showEnd())
  useEffect(() => {
    if (turnSignal) followTurn()
  }, [turnSignal])
  const [sharedIds, setSharedIds] = useState<readonly string[]>()
  const share = async (ids: readonly string[]) => {
    const stored = await storedIds(ids)
    if (stored) setSharedIds(stored)
    else toast.error('有随记还没有同步，联网后再分享')
  }
  const composer = useRef<NotesComposerHandle>(null)
  const link = useLinkedNote(manager)
  const todayId = useTodayLink(messages)
  const showToday = useEffectEvent((id: string) => rows.show(id, 'top'))
  useEffect(() => {
    if (todayId) showToday(todayId)
  }, [todayId])
  const find = async (id: string) => {
    const isFound = manager.find(id) !== undefined || (await link.find(id))
    if (isFound) rows.show(id)
    return isFound
  }
  const { firstNoteSaved, result } = useOnboardingStore(({ userPreferences }) => userPreferences)
  const isEmpty = useStore(manager.store, ({ hasMore, totalCount }) => !hasMore && totalCount === 0)
  const isNew = hasGuide && isEmpty && !firstNoteSaved && result?.kind !== 'note'

  return (
    <div className="jottings flex h-full flex-col">
      <ChatView
        conversation={{
          ...conversation,
          find,
          show: rows.show,
          messages: rows.drawn,
          // `ChatView` must not load older jottings, because `useVirtualRows` already does (`onTop`). When all are
          // loaded, `ChatView` still gets `loadMore`: without it, the text "没有更多消息了" would not be shown.
          loadMore: hasMore ? undefined : loadMore,
        }}
        // If a link has opened the list at today's first jotting, this anchor keeps it there. Otherwise the list would
        // scroll to its end as soon as more jottings are loaded.
        initialScrollAnchorSelector={
          rows.drawn.some(({ id }) => id === todayId) ? `[data-message-id="${todayId}"]` : undefined
        }
        highlightMessageId={link.messageId}
        onHighlighted={link.onShown}
        draftKey={draftKey}
        messageAreaClassName="pt-3"
        placeholder="在这里记一句…"
        showHeader={false}
        enableSaveAsNote={false}
        loadingSlot={WAITING}
        emptyMessage="暂无可显示的随记"
        emptySlot={
          failure ||
          (isNew && <FirstNoteGuide onPick={(prompt) => composer.current?.insertPrompt(prompt)} />) ||
          undefined
        }
        attachEntries={ATTACH_ENTRIES}
        inputTopSlot={<NotesComposerLink ref={composer} />}
        renderBeforeMessage={({ id }) => headings.has(id) && <DayLine heading={headings.get(id)!} />}
        renderTail={rows.tail}
        onOpenImageViewer={openPicture}
        onEnterSelection={({ id }) => void share([id])}
        onStartMultiSelect={selection.enterSelection}
        selectionMode={selection.selectionMode}
        selectedMessageIds={selection.selectedMessageIds}
        onToggleSelect={selection.toggleSelectedMessage}
      />
      {selection.selectionMode && (
        <NotesSelectionBar selection={selection} jottings={messages} onShare={(ids) => void share(ids)} />
      )}
      <MessageShareSheet
        open={sharedIds !== undefined}
        onOpenChange={(isOpen) => !isOpen && setSharedIds(undefined)}
        messageIds={sharedIds}
        onShared={selection.exitSelection}
      />
    </div>
  )
}
