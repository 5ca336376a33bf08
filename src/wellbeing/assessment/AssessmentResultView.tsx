/*
 * Presents the outcome of a submitted questionnaire: the score, the severity text, a
 * recommendation, a note that the result is for reference only, and buttons to `/` and `/profile`.
 * The view holds no state and loads nothing, since the finished result arrives as a prop. The
 * severity text is printed as received, while its colour is worked out here from the score, so the
 * limits have to match the ones behind the text.
 */
import { CircleAlert } from 'lucide-react'
import { appRouter } from '@/core/navigation/appRouter'
import { navigateBack } from '@/core/navigation/back'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { Card } from '@/ui/page/Card'
import { PageHeader } from '@/ui/page/PageHeader'
import { PageLayout } from '@/ui/page/PageLayout'
import type { AssessmentResult } from './assessmentApi'

/** The highest score for each colour. All questionnaires use the same limits. */
const BANDS = [
  [4, 'text-success'],
  [9, 'text-warning'],
  [14, 'text-[color-mix(in_oklab,var(--warning),var(--destructive))]'],
] as const

/**
 * Takes the first limit that the score does not exceed, so the limits must stay in ascending
 * order. A score of 9 passes over 4 and gets the second colour, while 15 matches no limit and gets
 * the destructive one.
 */
export const severityColor = (score: number): string => BANDS.find(([upTo]) => score <= upTo)?.[1] ?? 'text-destructive'

/**
 * Keeps runs of Chinese text together, yet lets a run that is longer than the line break instead
 * of overflowing.
 */
const BREAKS = 'break-keep wrap-anywhere'

export function AssessmentResultView({ result }: { result: AssessmentResult }) {
  const { score, severity, recommendation } = result
  return (
    <PageLayout fullHeight header={<PageHeader title="评估结果" onBack={() => navigateBack(appRouter)} />}>
      <div className="mx-auto grid w-full max-w-152 gap-stack px-gutter pt-2 pb-10">
        <Card className="grid justify-items-center gap-1 px-6 pt-8 pb-7 text-center md:p-10">
          <p className="text-3xl font-semibold tabular-nums">
            {score}
            <span className="text-base font-normal text-muted-foreground"> 分</span>
          </p>
          <p className={cn('text-base font-semibold', severityColor(score))}>{severity}</p>
          <p className={cn('mt-4 w-full border-t border-border pt-5 text-left text-pretty', BREAKS)}>
            {recommendation}
          </p>
        </Card>
        <Card className="flex gap-2.5 text-muted-foreground">
          <CircleAlert size={20} aria-hidden className="shrink-0" />
          <p className={cn('text-balance', BREAKS)}>
            此评估结果仅供参考，不能替代专业诊断。如有需要，请咨询专业心理健康服务。
          </p>
        </Card>
        <div className="mt-3 grid gap-3 md:grid-cols-2">
          <Button className="md:order-2" onClick={() => appRouter.push('/')}>
            与AI聊聊
          </Button>
          <Button variant="secondary" onClick={() => appRouter.push('/profile')}>
            返回个人中心
          </Button>
        </div>
      </div>
    </PageLayout>
  )
}
