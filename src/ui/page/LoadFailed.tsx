import { RefreshCw } from 'lucide-react'
import { Button } from '@/ui/form/Button'
import { VelmorineBug } from '@/ui/icons/brandIcons'
import { StateNotice } from './EmptyState'

interface LoadFailedProps {
  title?: string
  /** What happened. If nothing that the user wrote is lost, the text should say so. */
  message?: string
  onRetry?: () => void
  retryLabel?: string
  className?: string
}

/** Shown instead of content that could not be loaded and isn't cached. */
export function LoadFailed(props: LoadFailedProps) {
  const {
    title = '出错了',
    message = '没有取到内容，可能是网络不太稳',
    onRetry,
    retryLabel = '重试',
    className,
  } = props
  return (
    <StateNotice mark={<FailureIcon />} title={title} text={message || undefined} className={className}>
      {onRetry && (
        <Button variant="secondary" onClick={onRetry}>
          <RefreshCw className="size-4" />
          {retryLabel}
        </Button>
      )}
    </StateNotice>
  )
}

/** The icon of failed states: a bug in a light red circle. */
export const FailureIcon = ({ size = 56 }: { size?: number }) => (
  <span className="grid size-16 place-items-center rounded-full bg-destructive-soft text-destructive">
    <VelmorineBug tone="mono" size={size} strokeWidth={size > 40 ? 1 : undefined} />
  </span>
)
