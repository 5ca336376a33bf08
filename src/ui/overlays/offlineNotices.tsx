import { CloudOff, WifiOff } from 'lucide-react'
import { cn } from '../cn'
import { Button } from '../form/Button'

interface CachedContentNoticeProps {
  description?: string
  className?: string
}

export const CachedContentNotice = ({
  description = '显示的是上次缓存的内容，联网后会自动更新',
  className,
}: CachedContentNoticeProps) => (
  <p role="status" className={cn('flex items-center gap-1.5 text-xs text-muted-foreground', className)}>
    <WifiOff size={13} aria-hidden className="shrink-0" />
    {description}
  </p>
)

const BLOCK = 'flex flex-col items-center gap-1.5 px-6 py-10 text-center text-muted-foreground'
const TEXT = 'max-w-68 wrap-anywhere break-keep text-balance'

interface OfflineEmptyStateProps {
  title: string
  description?: string
  onRetry?: () => void
  retryLabel?: string
  className?: string
}

export const OfflineEmptyState = ({
  title,
  description,
  onRetry,
  retryLabel = '重试',
  className,
}: OfflineEmptyStateProps) => (
  <div className={cn(BLOCK, className)}>
    <WifiOff size={36} strokeWidth={1.25} aria-hidden className="mb-2" />
    <p className={cn('text-base text-foreground', TEXT)}>{title}</p>
    {description && <p className={cn('text-sm', TEXT)}>{description}</p>}
    {onRetry && (
      <Button variant="secondary" size="sm" className="mt-3" onClick={onRetry}>
        {retryLabel}
      </Button>
    )}
  </div>
)

interface NeedsNetworkNoticeProps {
  feature: string
  description?: string
  className?: string
}

export const NeedsNetworkNotice = ({
  feature,
  description = '该功能需要联网后才能使用，已缓存的内容仍可查看。',
  className,
}: NeedsNetworkNoticeProps) => (
  <div className={cn(BLOCK, className)}>
    <CloudOff size={36} strokeWidth={1.25} aria-hidden className="mb-2" />
    <p className={cn('text-base text-foreground', TEXT)}>{feature}需要联网</p>
    <p className={cn('text-sm', TEXT)}>{description}</p>
  </div>
)
