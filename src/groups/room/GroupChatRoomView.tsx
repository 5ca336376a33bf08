import { useEffect, useEffectEvent, useMemo, useState } from 'react'
import { toast } from 'sonner'
import type { Conversation } from '@/chat/engine/Conversation'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { useMessageEditActions } from '@/chat/engine/send/useMessageEditActions'
import type { ChatMessage } from '@/chat/engine/types'
import { drivePicker } from '@/chat/screen/composer/attach/drivePicker'
import { createComposerText } from '@/chat/screen/composer/composerText'
import { ConversationComposer } from '@/chat/screen/ConversationComposer'
import { ComposerDockProvider } from '@/chat/screen/dock/ComposerDockContext'
import { JumpToLastMessage } from '@/chat/screen/dock/JumpToLastMessage'
import { useConversationScroll } from '@/chat/screen/messages/useConversationScroll'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import type { GroupDetail, GroupMessage } from '@/services/GroupsApi'
import { DesktopPageHeader } from '@/ui/page/DesktopPageHeader'
import { MobilePageHeader } from '@/ui/page/MobilePageHeader'
import { FULL_HEIGHT, PageRoot } from '@/ui/page/PageRoot'
import { AskToggle, GroupAgentErrorBanner } from '../composer/GroupComposerParts'
import { useGroupComposer } from '../composer/useGroupComposer'
import { GroupRoomOverlays } from '../manage/GroupRoomOverlays'
import { useGroupRoomActions } from '../manage/useGroupRoomActions'
import { GroupGoalBanner } from './GroupGoalBanner'
import { GroupMessageList } from './GroupMessageList'
import { Face } from './GroupMessageRow'
import { groupMessageToChatMessage } from './groupMessageToChatMessage'
import { GroupMoreMenu } from './GroupMoreMenu'
import type { GroupRoom, GroupRoomState } from './GroupRoom'
import '@/chat/screen/chat.css'

const HIGHLIGHT_MS = 2_000

interface GroupChatRoomViewProps {
  room: GroupRoom
  state: GroupRoomState
  detail: GroupDetail
  groupId: string
  userId: string
  /** The message that the user has opened from the search or a notification. */
  focusId?: string
  refreshDetail: () => Promise<void>
}

/** The room of a group whose details are loaded. */
export function GroupChatRoomView(props: GroupChatRoomViewProps) {
  const { room, state, detail, groupId, userId, focusId, refreshDetail } = props
  const { group, members } = detail
  const isOwner = group.myRole === 'owner'
  const [composer] = useState(createComposerText)
  const { setText, focus } = composer.getState()
  const draftKey = chatScopeKey({ groupId })
  const [isPicking, setIsPicking] = useState(false)
  const { isAsking, setIsAsking, sendDriveItems, voices, ...sending } = useGroupComposer({
    room,
    groupId,
    me: { name: '我', ...members.find((member) => member.userId === userId), id: userId },
    takeOut: (text) => setText((now) => (now.startsWith(text) ? now.slice(text.length).trimStart() : now)),
  })
  const drawn = useDrawnMessages(state.messages, voices.messages, userId)
  const edits = useMessageEditActions({ messages: drawn, setInput: setText, focus })
  const conversation: Conversation = {
    ...sending.conversation,
    key: draftKey,
    messages: drawn,
    isInitializing: state.isLoading,
    isReplying: state.aiStreaming?.requestedBy === userId,
    stop: room.answer.stop,
    find: room.find,
    canQuote: true,
  }
  const scroll = useConversationScroll(conversation, {
    highlightMessageId: focusId,
    highlightMs: HIGHLIGHT_MS,
    initialScrollAnchorSelector: focusId && `[data-message-id="${CSS.escape(focusId)}"]`,
  })
  const { notice, dismissNotice } = scroll
  const showNotice = useEffectEvent(() => {
    toast.error(notice.message)
    dismissNotice()
  })
  useEffect(() => {
    if (notice.visible) showNotice()
  }, [notice.visible])
  const actions = useGroupRoomActions({ groupId, userId, refreshDetail })

  const goBack = () => navigateBack(appRouter)
  const menu = <GroupMoreMenu group={group} actions={actions} />
  return (
    <PageRoot className={`${FULL_HEIGHT} overflow-hidden`}>
      <MobilePageHeader sticky title={group.name} onBack={goBack} rightContent={menu} />
      <DesktopPageHeader
        sticky
        title={group.name}
        subtitle={`${members.length} 位成员`}
        titleAlign="start"
        onBack={goBack}
        backAriaLabel="返回群组"
        leading={
          <span className="mr-1">
            <Face name={group.name} src={group.avatar} />
          </span>
        }
        actions={menu}
      />
      <GroupGoalBanner group={group} />
      <ComposerDockProvider>
        <GroupMessageList
          room={room}
          state={state}
          unsent={voices.messages}
          drawn={drawn}
          userId={userId}
          isOwner={isOwner}
          scroll={scroll}
          edits={edits}
          onDelete={(id) =>
            void (voices.messages.some((voice) => voice.id === id) ? voices.remove(id) : actions.deleteMessage(id))
          }
          onRetryVoice={() => void voices.sendWaiting()}
          onRecall={(id) => void actions.recallMessage(() => room.recallMessage(id))}
          onOpenShare={actions.openShare}
        />
        <JumpToLastMessage scroll={scroll} />
        <ConversationComposer
          conversation={conversation}
          composer={composer}
          edits={edits}
          draftKey={draftKey}
          dockInline
          isCompanionAway
          showCall={false}
          placeholder={isAsking ? '问问小汐...' : '说点什么...'}
          onPickFromDrive={() => setIsPicking(true)}
          fieldRightSlot={<AskToggle isOn={isAsking} onChange={setIsAsking} />}
          inputTopSlot={
            <>
              {state.agentError && (
                <GroupAgentErrorBanner
                  reason={state.agentError}
                  onRetry={state.canRetryAgent ? room.answer.retry : undefined}
                  onClose={room.answer.clearError}
                />
              )}
              {isAsking && (
                <p className="px-4 pb-2 text-xs text-muted-foreground">
                  小汐会基于群内共享内容回复，不会读取成员的私人记录
                </p>
              )}
            </>
          }
        />
      </ComposerDockProvider>
      {isPicking && drivePicker.Sheet && (
        <drivePicker.Sheet onClose={() => setIsPicking(false)} onConfirm={(items) => void sendDriveItems(items)} />
      )}
      <GroupRoomOverlays detail={detail} userId={userId} actions={actions} />
    </PageRoot>
  )
}

/**
 * Converts the messages for the chat's components. An unchanged message keeps its object, so its row doesn't rerender.
 */
function useDrawnMessages(
  arrived: readonly GroupMessage[],
  unsent: readonly GroupMessage[],
  userId: string,
): readonly ChatMessage[] {
  const [known] = useState(() => new WeakMap<GroupMessage, ChatMessage>())
  return useMemo(
    () =>
      [...arrived, ...unsent].map((message) => {
        const drawn = known.get(message) ?? groupMessageToChatMessage(message, message.author?.id === userId)
        known.set(message, drawn)
        return drawn
      }),
    [arrived, unsent, known, userId],
  )
}
