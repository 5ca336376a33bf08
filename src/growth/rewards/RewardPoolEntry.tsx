import { ChevronRight, Gift } from 'lucide-react'
import { Link } from 'wouter'
import { Surface } from '@/ui/overlays/Surface'
import type { GrowthTemplate } from '../template/growthTemplates'
import { describePool, useRewardPool } from './useRewardPool'

export function RewardPoolEntry({ balance, template }: { balance: number; template: GrowthTemplate }) {
  const { data } = useRewardPool()
  const { redeemable, text } = describePool(data?.items, balance, template.currencyName)
  return (
    <Surface
      as={Link}
      href="/system/rewards"
      data-testid="reward-pool-entry"
      className="flex min-h-row items-center gap-3 rounded-card px-4 py-2.5 text-sm tabular-nums transition-colors hover:border-input"
    >
      <span className="grid size-8.5 shrink-0 place-items-center rounded-inner bg-(--theme-icon-tile)">
        <Gift className="size-5" aria-hidden />
      </span>
      <span className="min-w-0 grow">
        <span className="flex flex-wrap items-center gap-x-2 text-base font-semibold">
          奖励池
          {redeemable > 0 && (
            <span className="rounded-full border border-primary-line bg-primary-soft px-2 text-2xs font-normal">
              {redeemable} 个可兑换
            </span>
          )}
        </span>
        <span className="block text-xs text-balance wrap-anywhere break-keep text-muted-foreground">{text}</span>
      </span>
      <span className="shrink-0 text-muted-foreground">
        {balance} {template.currencyName}
      </span>
      <ChevronRight className="size-4 shrink-0 text-muted-foreground" aria-hidden />
    </Surface>
  )
}
