import { Coins, LoaderCircle } from 'lucide-react'
import { useOnlineStatus } from '@/core/link/useOnlineStatus'
import { formatDurationText, formatMonthDayTime } from '@/core/text/dateTexts'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { RemoteJobsApi, type JobCreditRound } from '@/services/RemoteJobsApi'
import { JOB_STATUS_LABELS } from '@/services/remoteJobStatus'
import { Button } from '@/ui/form/Button'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { StatusBadge } from '@/ui/page/StatusBadge'

interface TaskCreditsSheetProps {
  open: boolean
  onClose: () => void
  jobId: string
}

const NOTE = 'grid justify-items-center gap-3 py-10 text-center text-sm text-muted-foreground'
const numberText = (value: number): string => value.toLocaleString('zh-CN')

/** The credits that each round of a task has cost. */
export function TaskCreditsSheet({ open, onClose, jobId }: TaskCreditsSheetProps) {
  const query = useLocalFirstQuery({
    key: ['remote-job', 'credits', { jobId }],
    schema: 1,
    fetcher: () => RemoteJobsApi.getCredits(jobId),
    enabled: open,
  })
  const { data } = query
  // Offline counts as a failure, because nothing is being loaded.
  const hasFailed = !useOnlineStatus() || (!!query.error && !query.isRefreshing)
  const summary = data && `共 ${data.rounds.length} 轮 · 累计消耗 ${numberText(data.totalCredits)} 积分`
  return (
    <BottomSheet
      open={open}
      onClose={onClose}
      isCentredWhenWide
      className="tablet:max-h-[70dvh]"
      title={
        <span className="flex items-center gap-2">
          <Coins size={18} aria-hidden />
          任务积分记录
        </span>
      }
      subtitle={summary ?? '按轮次查看该任务消耗的积分。'}
    >
      {data?.rounds.length ? (
        <ol className="divide-y divide-border">
          {[...data.rounds].reverse().map((round) => (
            <CreditRoundRow key={round.jobId} round={round} />
          ))}
        </ol>
      ) : data ? (
        <div className={NOTE}>
          <Coins size={28} strokeWidth={1.5} aria-hidden />
          <p className="text-foreground">还没有积分记录</p>
          <p>任务每轮结束后结算一次，执行中或未扣积分时可能为空</p>
        </div>
      ) : hasFailed ? (
        <div className={NOTE}>
          积分记录加载失败，请重试
          <Button variant="secondary" size="sm" onClick={() => void query.refresh({ force: true })}>
            重试
          </Button>
        </div>
      ) : (
        <p role="status" className={NOTE}>
          <LoaderCircle size={18} className="animate-spin" aria-hidden />
          正在加载积分记录…
        </p>
      )}
    </BottomSheet>
  )
}

function CreditRoundRow({ round }: { round: JobCreditRound }) {
  const { versionNo, status, creditsCharged, createdAt, completedAt } = round
  const duration = secondsOf(round)
  const when = completedAt ? `完成于 ${formatMonthDayTime(completedAt)}` : `创建于 ${formatMonthDayTime(createdAt)}`
  return (
    <li className="grid gap-0.5 py-3 text-sm tabular-nums">
      <p className="flex items-center gap-2">
        <span className="font-semibold">V{versionNo}</span>
        <StatusBadge>{JOB_STATUS_LABELS[status] ?? status}</StatusBadge>
        <span className="ml-auto">{creditsCharged > 0 ? `${numberText(creditsCharged)} 积分` : '未扣积分'}</span>
      </p>
      <p className="text-xs text-muted-foreground">
        {when}
        {duration > 0 && ` · 耗时 ${formatDurationText(duration)}`}
      </p>
    </li>
  )
}

function secondsOf({ durationSec, createdAt, completedAt }: JobCreditRound): number {
  if (durationSec && durationSec > 0) return durationSec
  const seconds = Math.round((Date.parse(completedAt ?? '') - Date.parse(createdAt)) / 1000)
  return Number.isFinite(seconds) ? seconds : 0
}
