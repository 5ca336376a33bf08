import { useState } from 'react'
import { useStore } from 'zustand'
import type { ChatMessage } from '@/chat/engine/types'
import type { ProjectSteeringReceipt } from '@/services/projectTurns'
import { PendingFailure } from '../../queue/PendingFailure'
import { PendingSheet } from '../../queue/PendingSheet'
import type { PendingMessage } from '../../thread/pendingMessages'
import type { ProjectFeed } from './ProjectFeed'
import { SteeringReceipts } from './SteeringReceipts'
import { steerNow, type ProjectTurns } from './useProjectTurns'

interface ProjectPendingProps {
  turns: ProjectTurns
  feed: ProjectFeed
  receipts: readonly ProjectSteeringReceipt[]
  isTurnActive: boolean
}

/** Shows the queued messages, and the state of the messages that were sent to the running turn. */
export function ProjectPending({ turns, feed, receipts, isTurnActive }: ProjectPendingProps) {
  const { items, error, sendingId } = useStore(turns.store)
  const [isOpen, setIsOpen] = useState(false)
  const open = () => setIsOpen(true)
  const count = items.length
  const messages = items.map((item) => ({ id: item.id, displayMessages: [messageFor(item)] }))
  const expired = receipts.filter(({ status }) => status === 'expired').length
  /** Queues a message that reached the running turn too late, so that it starts the next turn. */
  const addAgain = (receipt: ProjectSteeringReceipt) =>
    turns.add({ id: retryId(receipt), content: receipt.content, attachments: [], skipUserMessage: true })
  const waiting = isTurnActive ? '本轮结束后自动发出' : '本轮已结束，可立即发送'
  return (
    <>
      {(count > 0 || error || receipts.length > 0) && (
        <div className="grid py-2 text-sm">
          <button
            type="button"
            aria-label={count ? `查看全部 ${count} 条待发送消息` : '查看追加消息状态'}
            onClick={open}
            className="flex min-h-6 items-center gap-2 rounded-inner text-left text-xs"
          >
            <span className="shrink-0">{count ? `待发送 ${count} 条` : '追加消息'}</span>
            <span className="min-w-0 flex-1 truncate text-muted-foreground">
              {expired ? `${expired} 条未确认应用` : count ? waiting : '查看应用状态'}
            </span>
          </button>
          {messages[0] && (
            <button type="button" tabIndex={-1} onClick={open} className="line-clamp-2 text-left wrap-anywhere">
              {messages[0].displayMessages[0]?.content}
            </button>
          )}
          {error && <PendingFailure error={error} onRetry={turns.retry} />}
        </div>
      )}
      <PendingSheet
        isOpen={isOpen}
        onClose={() => setIsOpen(false)}
        subtitle="本轮结束后按顺序自动发出；也可以立即插入当前轮次"
        items={messages}
        sendingId={sendingId}
        sendNow={(id) => void steerNow(turns, feed, id)}
        remove={turns.remove}
        move={turns.move}
        clear={turns.clear}
        receipts={
          receipts.length > 0 && (
            <SteeringReceipts
              receipts={receipts}
              isQueuedAgain={(receipt) => items.some(({ id }) => id === retryId(receipt))}
              onRetry={addAgain}
            />
          )
        }
      />
    </>
  )
}

/** The same id for every attempt, so that the server recognises a message that is sent again. */
const retryId = ({ id }: ProjectSteeringReceipt): string => `retry-${id}`

/** The preview of a queued message. Its files are already in the conversation, so only their number is shown. */
function messageFor({ id, content, attachments }: PendingMessage): ChatMessage {
  const files = attachments.length ? `${attachments.length} 个附件` : ''
  const text = [content.trim(), files].filter(Boolean).join('\n') || '空消息'
  return { id, role: 'user', type: 'text', content: text, timestamp: '', createdAt: '' }
}
