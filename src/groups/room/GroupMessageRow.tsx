import { memo, useEffect, useState, type ReactNode } from 'react'
import type { MessageContentProps } from '@/chat/cards/content/MessageContent'
import { formatMessageTime, messageMinuteKey } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { ChatMessageItem, type ChatMessageItemProps } from '@/chat/screen/messages/ChatMessageItem'
import { MessageErrorBoundary } from '@/chat/screen/messages/MessageErrorBoundary'
import { useToday } from '@/core/activity/useToday'
import type { GroupMessage } from '@/services/GroupsApi'
import { cn } from '@/ui/cn'
import { Avatar } from '@/ui/page/Avatar'
import { canRecallGroupMessage, isNotice, RECALL_MS } from '../data/groupMessages'

type Handlers = Pick<
  ChatMessageItemProps,
  'onDelete' | 'onRetryVoice' | 'onRecall' | 'onQuote' | 'onOpenQuotedMessage'
> &
  Pick<MessageContentProps, 'onToggleVoicePlayback' | 'onVoiceSeek' | 'onOpenImageViewer' | 'onOpenShareMessage'>

type Playback = Pick<MessageContentProps, 'playingMessageId' | 'playbackProgress' | 'playbackCurrentTime'>

interface GroupMessageRowProps extends Handlers, Playback, Pick<ChatMessageItemProps, 'isLatestMessage'> {
  message: GroupMessage
  /** `message`, converted for the chat's components. */
  drawn: ChatMessage
  userId: string
  isOwner: boolean
  /** When the message above was written; absent for the first one. */
  previousTime?: string
}

/** A message of a member. It doesn't rerender when other messages change. */
export const GroupMessageRow = memo(function GroupMessageRow(props: GroupMessageRowProps) {
  const { message, drawn, userId, isOwner, previousTime, ...item } = props
  const { id, role, createdAt, author, recalled, content } = message
  const isOwn = role === 'user' && author?.id === userId
  const canRecall = useCanRecall(message, userId)
  const today = useToday()
  const name = role === 'assistant' ? '小汐' : author?.name || '成员'

  if (recalled) return <Notice id={id}>{isOwn ? '你' : name}撤回了一条消息</Notice>
  if (isNotice(message)) return <Notice id={id}>{content}</Notice>
  const isNewMinute = previousTime === undefined || messageMinuteKey(previousTime) !== messageMinuteKey(createdAt)
  const receipt = isOwn && readReceiptLabel(message)
  return (
    <>
      {isNewMinute && (
        <p className="py-1 text-center text-xs text-muted-foreground tabular-nums">
          {formatMessageTime(createdAt, today)}
        </p>
      )}
      <div className={cn('flex w-full min-w-0 gap-2.5', isOwn && 'flex-row-reverse')}>
        <Face name={name} src={author?.avatar} isAssistant={role === 'assistant'} />
        <div className={cn('flex w-[82%] min-w-0 flex-col gap-1', isOwn && 'items-end')}>
          <p className="text-xs text-muted-foreground">
            {name}
            {role === 'assistant' && ' · AI'}
          </p>
          <MessageErrorBoundary message={drawn}>
            <ChatMessageItem
              {...item}
              message={drawn}
              groupChat
              hideTimestamp
              disableFeedback
              showGoalReference={false}
              maxWidthClass="max-w-full"
              quoteAuthorName={name}
              canDelete={isOwn || isOwner}
              canRecall={canRecall}
            />
          </MessageErrorBoundary>
          {receipt && <p className="text-xs text-muted-foreground tabular-nums">{receipt}</p>}
        </div>
      </div>
    </>
  )
})

interface FaceProps {
  name: string
  src?: string | null
  isAssistant?: boolean
}

export const Face = ({ name, src, isAssistant = false }: FaceProps) => (
  <Avatar
    size="sm"
    shape="square"
    name={name}
    src={isAssistant ? undefined : src}
    fallback="群"
    className={isAssistant ? undefined : 'bg-fill-hover text-foreground'}
  />
)

const Notice = ({ id, children }: { id: string; children: ReactNode }) => (
  <p
    data-message-id={id}
    className="mx-auto max-w-full rounded-full bg-fill px-3 py-1 text-center text-xs wrap-anywhere text-muted-foreground"
  >
    {children}
  </p>
)

function readReceiptLabel({ readCount, memberCount = 0 }: GroupMessage): string | undefined {
  if (memberCount <= 1 || readCount === undefined) return undefined
  return readCount > 0 ? `${readCount} 人已读` : '未读'
}

/** Becomes false two minutes after the message was sent, when the server no longer allows recalling it. */
function useCanRecall(message: GroupMessage, userId: string): boolean {
  const [now, setNow] = useState(() => Date.now())
  const canRecall = canRecallGroupMessage(message, userId, now)
  useEffect(() => {
    if (!canRecall) return undefined
    const timer = setTimeout(() => setNow(Date.now()), Date.parse(message.createdAt) + RECALL_MS + 1 - Date.now())
    return () => clearTimeout(timer)
  }, [canRecall, message.createdAt])
  return canRecall
}
