import { Info } from 'lucide-react'
import { useState } from 'react'
import type { AccountUsage, CreditBatch } from '@/services/CreditsApi'
import { cn } from '@/ui/cn'
import { Card } from '@/ui/page/Card'
import { HeaderIconButton } from '@/ui/page/HeaderIconButton'
import { ProgressBar } from '@/ui/page/ProgressBar'
import { batchesOrGrant, describeBatch } from './creditBatches'

interface CreditSummaryCardProps {
  usage: AccountUsage
  batches: readonly CreditBatch[]
}

/** The available credits, grouped by source and in the order in which they are used. */
export function CreditSummaryCard({ usage: { credits }, batches }: CreditSummaryCardProps) {
  const [isExplained, setExplained] = useState(false)
  if (!credits) return null
  return (
    <Card aria-label="可用积分" className="px-5 pt-4.5 pb-4">
      <div className="flex items-center gap-0.5 text-muted-foreground">
        可用积分
        <HeaderIconButton
          ariaLabel="什么是积分"
          ariaExpanded={isExplained}
          onClick={() => setExplained(!isExplained)}
          className={cn('-my-2 -ml-1.5 [&_svg]:size-4', isExplained ? 'text-primary' : 'text-muted-foreground')}
        >
          <Info />
        </HeaderIconButton>
      </div>
      <p className="text-3xl font-semibold tabular-nums">
        {credits.remaining ?? 0}
        <span className="ml-1 text-sm font-normal text-muted-foreground">积分</span>
      </p>
      <ul className="my-4 grid gap-3.5 border-t pt-4">
        {batchesOrGrant(batches, credits).map((batch) => (
          <BatchRow key={batch.id} batch={batch} />
        ))}
      </ul>
      <footer className="flex justify-between gap-3 border-t pt-3.5 text-xs text-muted-foreground tabular-nums">
        <span>按从上到下顺序扣减</span>
        <span>累计消耗 {credits.totalConsumed ?? 0}</span>
      </footer>
      {isExplained && (
        <div className="mt-3.5 grid gap-1.5 border-t pt-3.5 pl-3 -indent-3 text-xs text-muted-foreground">
          <p>· 积分是使用 AI 功能（AI 对话、日记整理、星图洞察等）的通用额度，按实际调用量折算消耗，单次最低 1 积分</p>
          <p>· 签到、邀请奖励和活动获得的积分不会过期</p>
        </div>
      )}
    </Card>
  )
}

function BatchRow({ batch }: { batch: Omit<CreditBatch, 'expiresAt'> }) {
  const { label, amount, remaining } = batch
  const { used, detail } = describeBatch(batch)
  const isSpent = remaining <= 0
  return (
    <li
      data-testid="credit-batch-row"
      className="grid grid-cols-[minmax(0,1fr)_auto] items-baseline gap-x-3 gap-y-1.5 tabular-nums"
    >
      <span className={cn(isSpent && 'text-muted-foreground')}>
        {label}
        {detail && <span className="text-xs text-muted-foreground"> · {detail}</span>}
      </span>
      <span className="text-xs text-muted-foreground">
        已用 {used} / {amount}
      </span>
      <ProgressBar
        value={(used / Math.max(1, amount)) * 100}
        ariaLabel={`${label}已用比例`}
        className="col-span-2 h-1"
        barClassName={isSpent ? 'bg-input' : undefined}
      />
    </li>
  )
}
