import { RotateCcw } from 'lucide-react'
import { Button } from '@/ui/form/Button'

export const PendingFailure = ({ error, onRetry }: { error: string; onRetry: () => void }) => (
  <div className="flex items-center gap-2">
    <p className="line-clamp-2 min-w-0 flex-1 text-xs text-destructive">{error}</p>
    <Button variant="outline" size="xs" onClick={onRetry}>
      <RotateCcw size={14} aria-hidden />
      重试
    </Button>
  </div>
)
