import { RefreshCw, Sparkles } from 'lucide-react'
import type { TodayPlanItem } from '@/services/AiApi'
import { Button } from '@/ui/form/Button'
import { Checkbox } from '@/ui/form/Checkbox'
import { Spinner } from '@/ui/page/Spinner'
import { StatusBadge } from '@/ui/page/StatusBadge'
import type { TodayPlanFlow } from './useTodayPlan'

interface PlanProposalsProps {
  plan: TodayPlanFlow
  goals: readonly { id: string; title: string }[]
}

/** The assistant's plan for today, from which the user selects the todos to create. */
export const PlanProposals = ({ plan, goals }: PlanProposalsProps) => (
  <section aria-label="AI 管家规划" className="mb-3 rounded-inner bg-fill p-3">
    <header className="flex items-center gap-2">
      <Sparkles size={16} aria-hidden className="shrink-0 text-primary" />
      <h3 className="font-semibold">AI 管家规划</h3>
      <span className="truncate text-xs text-muted-foreground">结合近 7 天未完成</span>
    </header>
    {plan.status === 'ready' ? (
      <Proposals plan={plan} goals={goals} />
    ) : (
      <div role="status" className="flex min-h-touch items-center gap-2 pt-1 text-muted-foreground">
        {plan.status === 'loading' ? (
          <>
            <Spinner />
            管家正在为你规划今天…
          </>
        ) : (
          <>
            <p className="grow">
              {plan.status === 'error' ? '管家暂时没想好，稍后再试试' : '暂时没有可安排的任务，先添加一条待办吧。'}
            </p>
            <Button variant="link" size="sm" onClick={plan.ask}>
              <RefreshCw size={14} aria-hidden />
              重新规划
            </Button>
          </>
        )}
      </div>
    )}
  </section>
)

function Proposals({ plan, goals }: PlanProposalsProps) {
  const { summary, items, chosen, isConfirming } = plan
  return (
    <>
      {summary && <p className="pt-2">{summary}</p>}
      <p className="pt-2 text-xs text-muted-foreground">管家推荐了 {items.length} 项</p>
      {items.map((item, at) => (
        <label key={`${item.title} ${at}`} className="flex min-h-touch cursor-pointer items-center gap-3 py-1">
          <Checkbox checked={chosen.has(at)} onCheckedChange={() => plan.toggle(at)} />
          <span className="min-w-0 grow">
            <span className="flex items-center gap-2">
              <span className="truncate">{item.title}</span>
              {item.action === 'reschedule' && <StatusBadge>顺延 {item.sourceDate?.slice(5)}</StatusBadge>}
            </span>
            <span className="block truncate text-xs text-muted-foreground tabular-nums">
              {describeItem(item, goals)}
            </span>
          </span>
        </label>
      ))}
      <div className="flex flex-wrap justify-between gap-x-2 gap-y-1 pt-2 tablet:justify-start">
        <Button
          size="sm"
          busy={isConfirming}
          disabled={!chosen.size}
          onClick={plan.confirm}
          className="basis-full tablet:basis-auto"
        >
          确认加入今日计划（{chosen.size}）
        </Button>
        <Button variant="ghost" size="sm" disabled={isConfirming} onClick={plan.ask}>
          换一批
        </Button>
        <Button variant="ghost" size="sm" disabled={isConfirming} onClick={plan.dismiss}>
          暂不需要
        </Button>
      </div>
    </>
  )
}

function describeItem(item: TodayPlanItem, goals: PlanProposalsProps['goals']): string {
  const { goalId, estimatedSeconds, time, endTime } = item
  const minutes = Math.round((estimatedSeconds ?? 0) / 60)
  return [
    goalId ? goals.find(({ id }) => id === goalId)?.title : '临时待办',
    minutes >= 1 && `${minutes} 分钟`,
    time && (endTime ? `${time}-${endTime}` : time),
  ]
    .filter(Boolean)
    .join(' · ')
}
