import { ChevronRight, ListOrdered } from 'lucide-react'
import { useState } from 'react'
import { useStore } from 'zustand'
import type { QueuedTurn } from '../sending/sendToTask'
import type { TurnQueue } from '../thread/TurnQueue'
import { PendingFailure } from './PendingFailure'
import { PendingSheet } from './PendingSheet'
import { QueuedMessagePreview } from './QueuedMessagePreview'

interface PendingMessagesProps {
  turns: TurnQueue<QueuedTurn>
  /** Says when the messages will be sent. After a failure, the error is shown instead. */
  hint: string
}

/** The messages that a task hasn't received yet: shows the next one, and opens a sheet with all of them. */
export function PendingMessages({ turns, hint }: PendingMessagesProps) {
  const { items, error, sendingId } = useStore(turns.store)
  const [isOpen, setIsOpen] = useState(false)
  const open = () => setIsOpen(true)
  const count = items.length
  const first = items[0]?.displayMessages[0]
  return (
    <>
      {(count > 0 || error) && (
        <div
          data-testid="remote-job-pending"
          data-surface="raised"
          className="grid gap-1.5 rounded-panel px-3 py-1.5 text-sm"
        >
          <button
            type="button"
            data-testid="remote-job-pending-open"
            aria-label={count ? `查看全部 ${count} 条待发送消息` : '查看待发送状态'}
            onClick={open}
            className="flex min-h-8 items-center gap-2 rounded-inner text-left"
          >
            <ListOrdered size={16} aria-hidden className="shrink-0 text-muted-foreground" />
            <span className="shrink-0">{count ? `待发送 ${count} 条` : '待发送'}</span>
            <span className="min-w-0 flex-1 truncate text-xs text-muted-foreground">
              {sendingId ? '正在发送…' : error ? '发送失败，可重试' : hint}
            </span>
            <ChevronRight size={16} aria-hidden className="shrink-0 text-muted-foreground" />
          </button>
          {first && (
            <div className="relative max-h-20 overflow-hidden rounded-inner">
              <div inert>
                <QueuedMessagePreview messages={[first]} isCompact />
              </div>
              <button type="button" aria-label="查看全部待发送消息" onClick={open} className="absolute inset-0" />
            </div>
          )}
          {error && <PendingFailure error={error} onRetry={turns.retry} />}
        </div>
      )}
      <PendingSheet
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
        subtitle="本轮结束后按顺序自动发出；也可以立即发送某一条"
        items={items}
        sendingId={sendingId}
        sendNow={turns.sendNow}
        remove={turns.remove}
      />
    </>
  )
}
