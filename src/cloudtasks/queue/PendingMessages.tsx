import { ArrowDown, ArrowUp, ChevronRight, ListOrdered, RotateCcw, SendHorizontal, X } from 'lucide-react'
import { useState, type ReactNode } from 'react'
import type { QueuedTurn } from '@/chat/engine/send/task/sendToTask'
import { messageTimeOf } from '@/chat/engine/summaries/messageTexts'
import type { ChatMessage } from '@/chat/engine/types'
import { ChatMessageItem } from '@/chat/screen/messages/ChatMessageItem'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'

interface PendingMessagesProps {
  items: readonly Pick<QueuedTurn, 'id' | 'displayMessages'>[]
  error?: string
  sendingId?: string
  /** They go out by themselves when the round ends. */
  autoSend?: boolean
  sendNow: (id: string) => void
  remove: (id: string) => void
  retry: () => void
  /** In place of the words for a task's queue. */
  words?: { state: string; subtitle: string; unnamed: string }
  /** It lies on the paper of its place, and says the next message in plain words. */
  isPlain?: boolean
  /** Offered where the order can be changed, and all can go at once. */
  move?: (id: string, by: -1 | 1) => void
  clear?: () => void
  /** What became of texts that were given to the running round. */
  receipts?: ReactNode
}

const WORDS = { unnamed: '待发送', subtitle: '本轮结束后按顺序自动发出；也可以立即发送某一条' }

/** What the user has said while a round ran, in the order in which it will go out. */
export function PendingMessages(props: PendingMessagesProps) {
  const { items, error, sendingId, autoSend, sendNow, remove, retry, words, isPlain, move, clear, receipts } = props
  const { unnamed, subtitle } = words ?? WORDS
  const [isOpen, setIsOpen] = useState(false)
  const open = () => setIsOpen(true)
  const count = items.length
  const state =
    words?.state ?? (error ? '发送失败，可重试' : autoSend ? '本轮结束后自动发出' : '任务已结束，可立即发送')
  const first = items[0]?.displayMessages[0]
  return (
    <>
      {(count > 0 || error || receipts) && (
        <div
          data-testid="remote-job-pending"
          data-surface={isPlain ? undefined : 'raised'}
          className={cn('grid text-sm', isPlain ? 'py-2' : 'gap-1.5 rounded-panel px-3 py-1.5')}
        >
          <button
            type="button"
            data-testid="remote-job-pending-open"
            aria-label={count ? `查看全部 ${count} 条待发送消息` : `查看${unnamed}状态`}
            onClick={open}
            className={cn('flex items-center gap-2 rounded-inner text-left', isPlain ? 'min-h-6 text-xs' : 'min-h-8')}
          >
            {!isPlain && <ListOrdered size={16} aria-hidden className="shrink-0 text-muted-foreground" />}
            <span className="shrink-0">{count ? `待发送 ${count} 条` : unnamed}</span>
            <span className="min-w-0 flex-1 truncate text-xs text-muted-foreground">{state}</span>
            {!isPlain && <ChevronRight size={16} aria-hidden className="shrink-0 text-muted-foreground" />}
          </button>
          {first && isPlain && (
            <button type="button" tabIndex={-1} onClick={open} className="line-clamp-2 text-left wrap-anywhere">
              {first.content}
            </button>
          )}
          {first && !isPlain && (
            <div className="relative max-h-20 overflow-hidden rounded-inner">
              <div inert>
                <QueuedMessagePreview messages={[first]} isCompact />
              </div>
              <button type="button" aria-label="查看全部待发送消息" onClick={open} className="absolute inset-0" />
            </div>
          )}
          {error && (
            <div className="flex items-center gap-2">
              <p className="min-w-0 flex-1 truncate text-xs text-destructive">{error}</p>
              <Button variant="outline" size="xs" onClick={retry}>
                <RotateCcw size={14} aria-hidden />
                重试
              </Button>
            </div>
          )}
        </div>
      )}
      <BottomSheet
        open={isOpen}
        onClose={() => setIsOpen(false)}
        title="待发送"
        subtitle={subtitle}
        footer={
          clear &&
          count > 0 && (
            <Button
              variant="outline"
              onClick={() => {
                clear()
                setIsOpen(false)
              }}
            >
              清空全部
            </Button>
          )
        }
      >
        {!count && !receipts && <p className="py-8 text-center text-sm text-muted-foreground">没有待发送的消息</p>}
        <ol data-testid="remote-job-pending-list" className="divide-y divide-border">
          {items.map(({ id, displayMessages }, index) => (
            <li key={id} data-testid="remote-job-pending-item" className="grid gap-2 py-3">
              <div className="flex items-center justify-between text-xs text-muted-foreground">
                <span className="mr-auto">{index || isPlain ? `第 ${index + 1} 条` : '下一条自动发出'}</span>
                {move && (
                  <>
                    <Button
                      variant="ghost"
                      size="icon-sm"
                      aria-label={`上移第 ${index + 1} 条待发送消息`}
                      disabled={!index}
                      onClick={() => move(id, -1)}
                    >
                      <ArrowUp size={16} aria-hidden />
                    </Button>
                    <Button
                      variant="ghost"
                      size="icon-sm"
                      aria-label={`下移第 ${index + 1} 条待发送消息`}
                      disabled={index === count - 1}
                      onClick={() => move(id, 1)}
                    >
                      <ArrowDown size={16} aria-hidden />
                    </Button>
                  </>
                )}
                <Button
                  variant="ghost"
                  size="icon-sm"
                  aria-label={`删除第 ${index + 1} 条待发送消息`}
                  disabled={id === sendingId}
                  onClick={() => remove(id)}
                >
                  <X size={16} aria-hidden />
                </Button>
              </div>
              <QueuedMessagePreview messages={displayMessages} />
              <Button
                variant="outline"
                size="sm"
                className="justify-self-end"
                aria-label={`立即发送第 ${index + 1} 条待发送消息`}
                disabled={sendingId !== undefined}
                busy={id === sendingId}
                onClick={() => sendNow(id)}
              >
                {id !== sendingId && <SendHorizontal size={14} aria-hidden />}
                立即发送
              </Button>
            </li>
          ))}
        </ol>
        {receipts}
      </BottomSheet>
    </>
  )
}

interface QueuedMessagePreviewProps {
  messages: readonly ChatMessage[]
  isCompact?: boolean
}

const QueuedMessagePreview = ({ messages, isCompact = false }: QueuedMessagePreviewProps) => (
  <div className="grid gap-2">
    {messages.map((message, index) => (
      <ChatMessageItem
        key={message.id}
        message={message}
        previousTime={index ? messageTimeOf(messages[index - 1]!) : undefined}
        hideTimestamp={isCompact || index > 0}
        showGoalReference={false}
        showInlineFeedback={false}
        disableFeedback
        canDelete={false}
        maxWidthClass="max-w-full"
      />
    ))}
  </div>
)
