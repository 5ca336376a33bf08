import { Button } from '@/ui/form/Button'

interface FailureRowProps {
  message: string
  /** What the button says. */
  action?: string
  disabled?: boolean
  onRetry: () => void
}

/** What could not be read, and a press that tries again. What stands around it stays. */
export const FailureRow = ({ message, action = '重新读取', disabled, onRetry }: FailureRowProps) => (
  <div role="alert" className="flex items-center justify-between gap-3 text-sm text-destructive">
    <span className="min-w-0">{message}</span>
    <Button variant="secondary" size="sm" className="text-foreground" disabled={disabled} onClick={onRetry}>
      {action}
    </Button>
  </div>
)
