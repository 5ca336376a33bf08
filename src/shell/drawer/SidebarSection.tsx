import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { Surface } from '@/ui/overlays/Surface'
import { CountBadge } from '@/ui/page/CountBadge'
import { Skeleton } from '@/ui/page/Skeleton'

interface SidebarSectionProps extends SidebarSectionHeaderProps {
  loading: boolean
  empty: string
  /** True until the list has been loaded once. If `loading` ends before that, an error is shown instead of `empty`. */
  hasFailed: boolean
  onRetry: () => void
  children: ReactNode[]
}

export function SidebarSection({ loading, empty, hasFailed, onRetry, children, ...header }: SidebarSectionProps) {
  return (
    <section className="mt-5">
      <SidebarSectionHeader {...header} />
      <Surface className="overflow-hidden rounded-card">
        {children.length > 0 && children}
        {!children.length && loading && <SkeletonRows />}
        {!children.length && !loading && (
          <p className="px-4 py-5 text-center text-sm text-muted-foreground">
            {hasFailed ? '加载失败' : empty}
            {hasFailed && (
              <Button variant="link" size="sm" onClick={onRetry}>
                重试
              </Button>
            )}
          </p>
        )}
      </Surface>
    </section>
  )
}

interface SidebarSectionHeaderProps {
  title: string
  badge: number
  badgeLabel?: string
  /** Called when the user presses the badge. Without it, the badge isn't a button. */
  onBadgeClick?: () => void
  action: string
  onAction: () => void
}

function SidebarSectionHeader(props: SidebarSectionHeaderProps) {
  const { title, badge, badgeLabel, onBadgeClick, action, onAction } = props
  return (
    <div className="flex items-center gap-2 px-1 pb-2 text-xs text-muted-foreground">
      <h2>{title}</h2>
      {badge > 0 &&
        (onBadgeClick ? (
          <button
            type="button"
            aria-label={badgeLabel}
            onClick={onBadgeClick}
            className={cn(TOUCH_AREA, 'rounded-full')}
          >
            <CountBadge count={badge} />
          </button>
        ) : (
          <CountBadge count={badge} />
        ))}
      <button type="button" onClick={onAction} className={cn(TOUCH_AREA, 'ml-auto flex items-center gap-0.5')}>
        {action}
        <ChevronRight size={14} aria-hidden />
      </button>
    </div>
  )
}

const SkeletonRows = () => (
  <div aria-hidden>
    {['w-24', 'w-32'].map((width) => (
      <div key={width} className="flex items-center gap-3 px-4 py-3">
        <Skeleton className="size-9 shrink-0 rounded-full" />
        <div className="grow">
          <Skeleton className={cn('h-3.5', width)} />
          <Skeleton className="mt-2 h-3 w-full" />
        </div>
      </div>
    ))}
  </div>
)
