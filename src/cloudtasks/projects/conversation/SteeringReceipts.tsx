import type { ProjectSteeringReceipt } from '@/services/projectTurns'
import { Button } from '@/ui/form/Button'
import { StatusBadge } from '@/ui/page/StatusBadge'

const LABELS = { queued: '已入队', applied: '已应用', expired: '未确认应用' } as const

interface SteeringReceiptsProps {
  receipts: readonly ProjectSteeringReceipt[]
  isQueuedAgain: (receipt: ProjectSteeringReceipt) => boolean
  onRetry: (receipt: ProjectSteeringReceipt) => void
}

/** Shows for each message that was sent to a running turn whether the turn has applied it. */
export const SteeringReceipts = ({ receipts, isQueuedAgain, onRetry }: SteeringReceiptsProps) => (
  <ul aria-label="追加消息回执" className="divide-y divide-border border-t border-border">
    {receipts.map((receipt) => (
      <li key={receipt.id} className="flex items-center gap-2 py-3 text-sm">
        <span className="line-clamp-3 min-w-0 flex-1 wrap-anywhere">{receipt.content}</span>
        <StatusBadge tone={receipt.status === 'expired' ? 'care' : 'plain'}>{LABELS[receipt.status]}</StatusBadge>
        {receipt.status === 'expired' && (
          <Button variant="outline" size="sm" disabled={isQueuedAgain(receipt)} onClick={() => onRetry(receipt)}>
            {isQueuedAgain(receipt) ? '已加入待发送' : '加入待发送'}
          </Button>
        )}
      </li>
    ))}
  </ul>
)
