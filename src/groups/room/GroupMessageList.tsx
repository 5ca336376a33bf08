import { useVoicePlayback } from '@/chat/engine/playback/useVoicePlayback'
import { useScrollAnchor } from '@/chat/engine/scroll/useScrollAnchor'
import type { MessageEditActions } from '@/chat/engine/send/useMessageEditActions'
import type { ChatMessage } from '@/chat/engine/types'
import { useComposerDockPadding } from '@/chat/screen/dock/ComposerDockContext'
import type { ConversationScroll } from '@/chat/screen/messages/useConversationScroll'
import { openImageViewer } from '@/media/viewer/openImageViewer'
import type { GroupMessage, GroupShareSnapshot } from '@/services/GroupsApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { LoadFailed } from '@/ui/page/LoadFailed'
import { PageContainer } from '@/ui/page/PageContainer'
import { Spinner } from '@/ui/page/Spinner'
import { useStableHandlers } from '@/ui/useStableHandlers'
import { isNotice } from '../data/groupMessages'
import type { GroupAiStreaming } from './GroupAnswer'
import { Face, GroupMessageRow } from './GroupMessageRow'
import type { GroupRoom, GroupRoomState } from './GroupRoom'

interface GroupMessageListProps {
  room: GroupRoom
  state: GroupRoomState
  /** The user's voice messages that the server doesn't have yet. They are shown below the others. */
  unsent: readonly GroupMessage[]
  /** All messages of the list, converted for the chat's components. */
  drawn: readonly ChatMessage[]
  userId: string
  isOwner: boolean
  scroll: ConversationScroll
  edits: MessageEditActions
  onDelete: (id: string) => void
  onRecall: (id: string) => void
  onRetryVoice: () => void
  onOpenShare: (share: GroupShareSnapshot) => void
}

export function GroupMessageList(props: GroupMessageListProps) {
  const { room, state, drawn, userId, isOwner, scroll, edits } = props
  const { messages: arrived, isLoading, hasFailed, isOffline, hasMore, isLoadingMore, aiStreaming } = state
  const messages = [...arrived, ...props.unsent]
  const padding = useComposerDockPadding('12rem')
  const { listProps } = useVoicePlayback()
  const { playingMessageId, playbackProgress, playbackCurrentTime, onToggleVoicePlayback, onVoiceSeek } = listProps
  const latest = messages.filter((message) => !isNotice(message)).at(-1)
  const holdPlace = useScrollAnchor(scroll.container, messages[0]?.id)
  const handlers = useStableHandlers({
    onDelete: props.onDelete,
    onRecall: props.onRecall,
    onRetryVoice: props.onRetryVoice,
    onQuote: edits.handleQuote,
    onOpenQuotedMessage: scroll.openQuoted,
    onToggleVoicePlayback,
    onVoiceSeek,
    onOpenShareMessage: ({ id }: ChatMessage) => {
      const share = messages.find((message) => message.id === id)?.share
      if (share) props.onOpenShare(share)
    },
    onOpenImageViewer: (url: string) => openPicture(url, messages, userId),
  })
  return (
    <div
      ref={scroll.callbackRef}
      className="relative min-h-0 flex-1 overflow-x-hidden overflow-y-auto overscroll-contain"
    >
      {/* `ChatScroll` observes the size of this element. A `ResizeObserver` doesn't notice when an element's own
          padding changes, so the padding is on the element inside. */}
      <div className="flex min-h-full">
        <PageContainer maxWidth="desktop" style={padding} className="flex min-w-0 flex-col justify-end gap-4 pt-3">
          {isOffline && (
            <p role="status" className="mx-auto rounded-full bg-fill px-3 py-1 text-xs text-muted-foreground">
              离线：显示缓存消息
            </p>
          )}
          {hasMore && (
            <Button
              variant="secondary"
              size="sm"
              className="mx-auto"
              busy={isLoadingMore}
              onClick={() => {
                holdPlace()
                void room.loadMore()
              }}
            >
              {isLoadingMore ? '加载中...' : '加载更早的消息'}
            </Button>
          )}
          {isLoading ? (
            <p role="status" className="m-auto flex items-center gap-2 text-sm text-muted-foreground">
              <Spinner />
              正在加载消息...
            </p>
          ) : hasFailed ? (
            <LoadFailed
              title="消息加载失败"
              message="网络似乎不稳定，请稍后重试"
              onRetry={() => void room.load()}
              className="m-auto"
            />
          ) : (
            !messages.length && (
              <div className="m-auto grid gap-1 text-center">
                <p>还没有消息，先打个招呼吧</p>
                <p className="text-sm text-muted-foreground">也可以点输入框右侧的 ✨ 让小汐加入讨论</p>
              </div>
            )
          )}
          {!isLoading &&
            messages.map((message, index) => (
              <GroupMessageRow
                key={message.id}
                {...handlers}
                {...(message.id === playingMessageId && { playingMessageId, playbackProgress, playbackCurrentTime })}
                message={message}
                drawn={drawn[index]!}
                previousTime={messages[index - 1]?.createdAt}
                isLatestMessage={message === latest}
                userId={userId}
                isOwner={isOwner}
              />
            ))}
          {aiStreaming && <GrowingAnswer answer={aiStreaming} />}
        </PageContainer>
      </div>
    </div>
  )
}

/**
 * The assistant's answer while it is being written, as plain text. Its markdown is only rendered when it is complete.
 */
const GrowingAnswer = ({ answer: { text } }: { answer: GroupAiStreaming }) => (
  <div className="flex w-full min-w-0 gap-2.5">
    <Face name="小汐" isAssistant />
    <div className="flex w-[82%] min-w-0 flex-col gap-1">
      <p className="text-xs text-muted-foreground">小汐 · AI{!text && ' · 正在思考...'}</p>
      <p
        role="status"
        className={cn(
          'w-fit max-w-[95%] rounded-bubble rounded-tl-[0.375rem] border border-border px-3.5 py-2.25 text-base wrap-anywhere whitespace-pre-wrap',
          'bg-(--bubble-assistant) text-(--bubble-assistant-foreground)',
        )}
      >
        {text ? (
          <>
            {text}
            <i
              aria-hidden
              className="ml-0.5 inline-block h-[1.1em] w-0.5 animate-breathe bg-primary align-text-bottom"
            />
          </>
        ) : (
          <span aria-label="正在思考" className="flex h-6.5 items-center gap-1.5">
            {[0, 1, 2].map((dot) => (
              <i key={dot} className="size-1.5 animate-breathe rounded-full bg-muted-foreground" />
            ))}
          </span>
        )}
      </p>
    </div>
  </div>
)

/** Opens a single picture in the image viewer. Only its owner can change it there. */
function openPicture(url: string, messages: readonly GroupMessage[], userId: string): void {
  const message = messages.find(({ image }) => image?.url === url)
  const { id, aiDescription, livePhotoVideo } = message?.image ?? {}
  const fileId = message?.author?.id === userId ? id : undefined
  const metadata = { fileId, aiDescription, livePhotoVideoUrl: livePhotoVideo?.url }
  openImageViewer(url, [url], { metadata, metadataList: [metadata], aiDescriptions: [aiDescription ?? ''] })
}
