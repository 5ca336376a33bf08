/*
 * Turns the account's usage figures into a button with three faces: a retry hint, one compact
 * line, or a line with a progress bar. The figures come from useAccountUsage, and each tap calls
 * its fetchUsage, whichever face is showing.
 */
import { HardDrive } from 'lucide-react'
import { useAuth } from '@/auth/useAuth'
import { formatFileSize } from '@/core/text/formatFileSize'
import { useAccountUsage } from '@/growth/useAccountUsage'
import { cn } from '@/ui/cn'
import { Surface } from '@/ui/overlays/Surface'
import { ProgressBar } from '@/ui/page/ProgressBar'

/** Shows how much storage space the user's files take up. A tap reloads the figures. */
export function StorageUsageBar({ compact = false }: { compact?: boolean }) {
  const { isAuthenticated } = useAuth()
  // Existing figures take precedence over `hasFailed`: the retry hint depends on `usage` alone,
  // and a failure only makes the bar visible while there are no figures.
  const { usage, hasFailed, fetchUsage } = useAccountUsage(isAuthenticated)
  // The zeros keep the calculation below defined before anything has loaded. They aren't
  // displayed, because without `usage` the retry hint is rendered instead.
  const { used, total, percentage } = usage?.storage ?? { used: 0, total: 0, percentage: 0 }
  // A positive percentage from the figures is used as it is. Otherwise it is calculated: 50 used
  // of 200 gives 25. A total of 0 gives 0 and avoids a division by zero. Only the full layout uses
  // the result.
  const percent = percentage > 0 ? percentage : total > 0 ? (used / total) * 100 : 0
  return (
    // The bar is invisible until the first figures have loaded, but already takes up space, so the page doesn't jump.
    <Surface className={cn('overflow-hidden rounded-card', !usage && !hasFailed && 'invisible')}>
      <button
        type="button"
        aria-label="刷新存储用量"
        onClick={() => void fetchUsage()}
        className="ui-control block min-h-touch w-full px-4 py-2.5 text-left text-sm tabular-nums hover:bg-fill"
      >
        {!usage ? (
          <span className="text-xs text-muted-foreground">存储用量暂时读不到，点按重试</span>
        ) : compact ? (
          <span className="text-xs text-muted-foreground">
            已用存储 <b className="font-semibold text-foreground">{formatFileSize(used)}</b> / {formatFileSize(total)}
          </span>
        ) : (
          <>
            <span className="flex items-center gap-2 pb-2.5">
              <HardDrive size={16} aria-hidden className="text-muted-foreground" />
              <span className="grow">存储空间</span>
              <span className="text-muted-foreground">
                {formatFileSize(used)} / {formatFileSize(total)}
              </span>
            </span>
            <ProgressBar value={percent} ariaLabel="已用存储" className="h-1" />
          </>
        )}
      </button>
    </Surface>
  )
}
