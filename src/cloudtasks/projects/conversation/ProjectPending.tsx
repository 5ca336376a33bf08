import { useStore } from 'zustand'
import type { ChatMessage } from '@/chat/engine/types'
import type { ProjectSteeringReceipt } from '@/services/projectTurns'
import { PendingMessages } from '../../queue/PendingMessages'
import type { PendingProjectMessage } from './pendingStorage'
import { retryId, type ProjectQueue } from './ProjectQueue'
import { SteeringReceipts } from './SteeringReceipts'

interface ProjectPendingProps {
  queue: ProjectQueue
  receipts: readonly ProjectSteeringReceipt[]
  isTurnActive: boolean
}

/** What waits for the end of the turn, and what was given to it on its way. */
export function ProjectPending({ queue, receipts, isTurnActive }: ProjectPendingProps) {
  const { items, error, sendingId } = useStore(queue.store)
  const expired = receipts.filter(({ status }) => status === 'expired').length
  const waiting = isTurnActive ? '本轮结束后自动发出' : '本轮已结束，可立即发送'
  return (
    <PendingMessages
      isPlain
      items={items.map((item) => ({ id: item.id, displayMessages: [messageFor(item)] }))}
      error={error}
      sendingId={sendingId}
      words={{
        unnamed: '追加消息',
        state: expired ? `${expired} 条未确认应用` : items.length ? waiting : '查看应用状态',
        subtitle: '本轮结束后按顺序自动发出；也可以立即插入当前轮次',
      }}
      sendNow={(id) => void queue.sendNow(id)}
      remove={queue.remove}
      retry={queue.retry}
      move={queue.move}
      clear={queue.clear}
      receipts={
        receipts.length > 0 && (
          <SteeringReceipts
            receipts={receipts}
            isQueuedAgain={(receipt) => items.some(({ id }) => id === retryId(receipt))}
            onRetry={queue.addAgain}
          />
        )
      }
    />
  )
}

/** Only its words were kept; its files stand in the conversation already. */
function messageFor({ id, content, attachments }: PendingProjectMessage): ChatMessage {
  const files = attachments.length ? `${attachments.length} 个附件` : ''
  const text = [content.trim(), files].filter(Boolean).join('\n') || '空消息'
  return { id, role: 'user', type: 'text', content: text, timestamp: '', createdAt: '' }
}
