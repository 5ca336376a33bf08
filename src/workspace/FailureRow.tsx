import { Button } from '@/ui/form/Button'

interface FailureRowProps {
  message: string
  /** The button's text. */
  action?: string
  disabled?: boolean
  onRetry: () => void
}

/** An error message with a retry button. The content around it stays visible. */
export const FailureRow = ({ message, action = '重新读取', disabled, onRetry }: FailureRowProps) => (
  <div role="alert" className="flex items-center justify-between gap-3 text-sm text-destructive">
    <span className="min-w-0">{message}</span>
    <Button variant="secondary" size="sm" className="text-foreground" disabled={disabled} onClick={onRetry}>
      {action}
    </Button>
  </div>
)
