import { ArrowDown, ArrowUp, SendHorizontal, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import type { QueuedTurn } from '../sending/sendToTask'
import { QueuedMessagePreview } from './QueuedMessagePreview'

interface PendingSheetProps {
  isOpen: boolean
  onClose: () => void
  subtitle: string
  items: readonly Pick<QueuedTurn, 'id' | 'displayMessages'>[]
  sendingId?: string
  sendNow: (id: string) => void
  remove: (id: string) => void
  /** Without `move`, the order can't be changed. Without `clear`, the queue can't be cleared. */
  move?: (id: string, by: -1 | 1) => void
  clear?: () => void
  /** Shown below the queue: messages that were already sent, and whether the assistant has taken them into account. */
  receipts?: ReactNode
}

/** All queued messages, in the order in which they will be sent. */
export function PendingSheet(props: PendingSheetProps) {
  const { isOpen, onClose, subtitle, items, sendingId, sendNow, remove, move, clear, receipts } = props
  return (
    <BottomSheet
      open={isOpen}
      onClose={onClose}
      title="待发送"
      subtitle={subtitle}
      footer={
        clear &&
        items.length > 0 && (
          <Button
            variant="outline"
            onClick={() => {
              clear()
              onClose()
            }}
          >
            清空全部
          </Button>
        )
      }
    >
      {!items.length && !receipts && <p className="py-8 text-center text-sm text-muted-foreground">没有待发送的消息</p>}
      <ol data-testid="remote-job-pending-list" className="divide-y divide-border">
        {items.map(({ id, displayMessages }, index) => (
          <li key={id} data-testid="remote-job-pending-item" className="grid gap-2 py-3">
            <div className="flex items-center justify-between text-xs text-muted-foreground">
              <span className="mr-auto">{index || move ? `第 ${index + 1} 条` : '下一条自动发出'}</span>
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
                    disabled={index === items.length - 1}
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
  )
}
