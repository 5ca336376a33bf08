/*
 * Shows a net amount with income and expenses below it, optionally with a bar under each. The bars
 * are scaled to the larger of the two amounts, not to their sum, so the larger one fills its bar.
 */
import { cn } from '@/ui/cn'
import { formatYuan } from '../formatYuan'

interface IncomeExpenseSummaryProps {
  /** All amounts are in yuan. */
  income: number
  expense: number
  /**
   * Shown as given. It isn't derived from `income` and `expense`, so the caller must pass a
   * matching value.
   */
  net: number
  netLabel?: string
  /** Shows bars that compare income and expenses. */
  showComparison?: boolean
}

export function IncomeExpenseSummary(props: IncomeExpenseSummaryProps) {
  const { income, expense, net, netLabel = '净收支', showComparison = false } = props
  // With an income of 3000 and expenses of 1200 the shares are 1 and 0.4, so the bars are 100% and
  // 40% wide. If both are 0, the share is set to 0, because 0 / 0 would give a width of "NaN%".
  const larger = Math.max(income, expense)
  return (
    <>
      <p className="text-xs text-muted-foreground">{netLabel}</p>
      <p className="text-2xl font-semibold whitespace-nowrap tabular-nums">{formatYuan(net)}</p>
      <dl aria-label="收入与支出对比" className="mt-4 flex flex-wrap gap-4 border-t border-border pt-3.5">
        {(
          [
            ['收入', income, 'bg-primary'],
            ['支出', expense, 'bg-muted-foreground'],
          ] as const
        ).map(([label, amount, color]) => (
          <div key={label} className="max-w-full min-w-min grow basis-0">
            <dt className="text-xs text-muted-foreground">{label}</dt>
            <dd className="text-base leading-5.5 whitespace-nowrap tabular-nums lg:text-sm lg:leading-5.5">
              {formatYuan(amount)}
              {showComparison && (
                <span className="mt-2 block">
                  <ShareBar share={larger ? amount / larger : 0} className={color} />
                </span>
              )}
            </dd>
          </div>
        ))}
      </dl>
    </>
  )
}

/**
 * The share becomes a width in percent without being clamped, so the caller has to keep it in
 * range.
 */
interface ShareBarProps {
  /** From 0 to 1. */
  share: number
  className?: string
}

/** A decorative bar for a share. The number is shown beside it. */
export const ShareBar = ({ share, className }: ShareBarProps) => (
  <span aria-hidden className="block h-1 overflow-hidden rounded-full bg-fill-hover">
    <span className={cn('block h-full rounded-full bg-primary', className)} style={{ width: `${share * 100}%` }} />
  </span>
)
