import { Button } from '@/ui/form/Button'

/** Shown in a conversation whose messages can't be loaded. */
export const MessagesFailedNotice = ({ onRetry }: { onRetry: () => void }) => (
  <p role="status" className="flex items-center justify-center gap-2 py-1 text-xs text-muted-foreground">
    对话消息没有取到
    <Button variant="secondary" size="xs" onClick={onRetry}>
      重试
    </Button>
  </p>
)
