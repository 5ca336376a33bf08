import { ChevronDown } from 'lucide-react'
import { useEffect, useId, useRef, useState, type ReactNode } from 'react'
import { useStore } from 'zustand'
import type { Conversation } from '@/chat/engine/Conversation'
import { useVoicePlayback } from '@/chat/engine/playback/useVoicePlayback'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { useMessageEditActions } from '@/chat/engine/send/useMessageEditActions'
import { createComposerText } from '@/chat/screen/composer/composerText'
import { ConversationComposer } from '@/chat/screen/ConversationComposer'
import { ChatMessageList } from '@/chat/screen/messages/ChatMessageList'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { useJottings } from '@/records/diary/jottings/useJottings'
import type { Goal } from '@/services/GoalsApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { gentleScroll } from '@/ui/layout/reducedMotion'
import '@/chat/screen/chat.css'

const COLLAPSED_KEY = 'goal-notes-collapsed'
/** The page scrolls to a new note after this time, when the note has been rendered in the list. */
const SHOWN_MS = 100
const LOWER_EDGE = '-90% 0px 0px 0px'

interface GoalNotesProps {
  goal: Pick<Goal, 'id' | 'clientId'>
  /** Called when the composer reaches or leaves the lower edge of the window, where the page has floating buttons. */
  onComposerAtEdge?: (isThere: boolean) => void
}

/** The notes about a goal. They are jottings, so the list of all jottings contains them too. */
export function GoalNotes({ goal, onComposerAtEdge }: GoalNotesProps) {
  const goalId = goal.id
  // A goal created offline gets another id when it is synced. The key of its draft must stay the same.
  const [draftKey] = useState(() => chatScopeKey({ pagePath: `/goal-detail/${goal.clientId ?? goalId}/notes` }))
  const { manager, conversation, failure } = useJottings({ goalId, draftKey })
  const { messages, turnSignal } = conversation
  const count = useStore(manager.store, ({ totalCount }) => Math.max(totalCount, messages.length))
  const [isCollapsed, setCollapsed] = useState(() => keyValueStore.read(COLLAPSED_KEY) === '1')
  const contentId = useId()
  const toggle = () => {
    setCollapsed(!isCollapsed)
    keyValueStore.write(COLLAPSED_KEY, isCollapsed ? '0' : '1')
  }
  const end = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (!turnSignal) return undefined
    const timer = setTimeout(() => end.current?.scrollIntoView({ block: 'end', behavior: gentleScroll() }), SHOWN_MS)
    return () => clearTimeout(timer)
  }, [turnSignal])

  return (
    <section aria-label="目标随记" className="pt-2">
      <button
        type="button"
        aria-expanded={!isCollapsed}
        aria-controls={contentId}
        onClick={toggle}
        className="flex min-h-touch w-full items-center gap-4 text-xs text-muted-foreground before:h-px before:grow before:bg-border"
      >
        目标随记
        <span aria-hidden className="h-px grow bg-border" />
        <ChevronDown size={18} aria-hidden className={cn(isCollapsed && '-rotate-90')} />
      </button>
      {isCollapsed ? (
        count > 0 && <p className="text-center text-xs text-muted-foreground">已收起 {count} 条目标随记</p>
      ) : (
        <div id={contentId} ref={end} className="scroll-mb-6">
          <NotesConversation
            conversation={conversation}
            failure={failure}
            draftKey={draftKey}
            onComposerAtEdge={onComposerAtEdge}
          />
        </div>
      )}
    </section>
  )
}

interface NotesConversationProps extends Pick<GoalNotesProps, 'onComposerAtEdge'> {
  conversation: Conversation
  failure: ReactNode
  draftKey: string
}

function NotesConversation({ conversation, failure, draftKey, onComposerAtEdge }: NotesConversationProps) {
  const { messages, hasMore, isLoadingMore, isInitializing } = conversation
  const [composer] = useState(() => createComposerText())
  const { setText, focus } = composer.getState()
  const edits = useMessageEditActions({ messages, setInput: setText, focus })
  const voices = useVoicePlayback()
  const place = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (!onComposerAtEdge) return undefined
    const report = (entries: IntersectionObserverEntry[]) => onComposerAtEdge(entries.at(-1)!.isIntersecting)
    const observer = new IntersectionObserver(report, { rootMargin: LOWER_EDGE })
    observer.observe(place.current!)
    return () => {
      observer.disconnect()
      onComposerAtEdge(false)
    }
  }, [onComposerAtEdge])
  return (
    <>
      {messages.length > 0 && hasMore && (
        <Button variant="ghost" size="sm" busy={isLoadingMore} onClick={conversation.loadMore} className="mx-auto flex">
          更早的随记
        </Button>
      )}
      <ChatMessageList
        {...voices.listProps}
        messages={messages}
        maxWidthClass="max-w-[95%]"
        showGoalReference={false}
        emptySlot={failure || undefined}
        emptyMessage={isInitializing ? '加载中...' : '还没有关于这个目标的随记，随手记录想法，让目标进度有迹可循'}
        onPermanentDelete={conversation.deleteMessage}
        onEdit={conversation.editMessage}
      />
      {/* Without this margin, the assistant's animated figure at the composer would cover the last note. */}
      <div ref={place} className="-mx-gutter mt-12">
        <ConversationComposer
          conversation={conversation}
          composer={composer}
          edits={edits}
          draftKey={draftKey}
          placeholder="记录关于这个目标的想法..."
          dockMode="inline"
        />
      </div>
    </>
  )
}
