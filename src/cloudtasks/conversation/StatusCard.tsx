import {
  CircleAlert,
  CircleQuestionMark,
  Download,
  KeyRound,
  LoaderCircle,
  Play,
  RotateCcw,
  type LucideIcon,
} from 'lucide-react'
import type { ReactNode } from 'react'
import type { RemoteJob, RemoteJobThread } from '@/services/RemoteJobsApi'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { formatEgressBytes } from '../rounds/roundTexts'
import { describeTaskState } from './taskState'
import type { TaskActions } from './useTaskActions'

interface StatusCardProps {
  thread: RemoteJobThread
  actions: TaskActions
  /** The user's reply to the login request is being sent. */
  isAnswering: boolean
  onOpenQuestion: () => void
}

/** Says what the task waits for, and offers the next step. */
export function StatusCard({ thread, actions, isAnswering, onOpenQuestion }: StatusCardProps) {
  const { latest, pendingLogin, pendingQuestion } = thread
  const { isBusy, cancel, retry, goOn, forgetLogin, download } = actions
  const { authDomain } = latest
  switch (describeTaskState(thread).statusBar) {
    case 'question': {
      const count = pendingQuestion?.questions.length ?? 0
      return (
        <Row icon={CircleQuestionMark} text={count ? `有 ${count} 个问题待确认` : '等你确认后继续执行'}>
          <Act isQuiet isDanger disabled={isBusy} onClick={cancel}>
            停止
          </Act>
          <Act disabled={isBusy} onClick={onOpenQuestion}>
            去确认
          </Act>
        </Row>
      )
    }
    case 'login':
      if (isAnswering) return <Row icon={LoaderCircle} isTurning text="正在提交…" />
      return (
        <Row
          icon={KeyRound}
          tone="text-warning"
          text={[pendingLogin?.prompt || '请完成登录', authDomain].filter(Boolean).join(' · ')}
          about="按截图完成扫码或输入验证码；登录完成后发送「完成」。二维码过期或看不清就发送「重新截图」。"
        >
          {authDomain && (
            <Act isQuiet disabled={isBusy} onClick={forgetLogin}>
              忘记该站点登录态
            </Act>
          )}
          <Act isQuiet isDanger disabled={isBusy} onClick={cancel}>
            取消任务
          </Act>
        </Row>
      )
    case 'refreshing-login':
      return <Row icon={LoaderCircle} isTurning text="已提交，正在刷新登录截图，请稍候…" />
    case 'interrupted':
      return (
        <Row icon={CircleAlert} tone="text-warning" text={describeInterruption(latest)} isWhole>
          {latest.status === 'paused' && (
            <Act isQuiet isDanger disabled={isBusy} onClick={cancel}>
              终止任务
            </Act>
          )}
          <Act disabled={isBusy} onClick={retry}>
            重跑
          </Act>
          <Button size="sm" disabled={isBusy} onClick={goOn}>
            <Play size={14} aria-hidden />
            继续执行
          </Button>
        </Row>
      )
    case 'failed':
      return (
        <Row icon={CircleAlert} tone="text-destructive" text={latest.error || '任务执行失败'}>
          <Act isQuiet disabled={isBusy} onClick={retry}>
            <RotateCcw size={14} aria-hidden />
            重跑
          </Act>
        </Row>
      )
    case 'download':
      return (
        <Button variant="outline" data-surface="raised" className="w-full min-w-0" onClick={download}>
          <Download size={16} aria-hidden className="shrink-0" />
          <span className="truncate">
            下载 {latest.artifactName || '产物'}（{formatSnapshotBytes(latest.artifactBytes)}）
          </span>
        </Button>
      )
    default:
      return null
  }
}

interface RowProps {
  icon: LucideIcon
  tone?: string
  isTurning?: boolean
  text: string
  /** Shows the whole text, on as many lines as it needs. */
  isWhole?: boolean
  about?: string
  children?: ReactNode
}

const Row = ({ icon: Icon, tone = 'text-primary', isTurning, text, isWhole, about, children }: RowProps) => (
  <div
    role="status"
    data-surface="raised"
    className="flex flex-wrap items-center justify-end gap-x-1.5 gap-y-1 rounded-panel px-3 py-2 text-sm"
  >
    <Icon size={18} aria-hidden className={cn('shrink-0 self-start mt-1.75', tone, isTurning && 'animate-spin')} />
    <div className="min-w-40 flex-1 py-1">
      <p className={cn(isWhole || about ? 'wrap-anywhere' : 'truncate')}>{text}</p>
      {about && <p className="text-xs text-muted-foreground">{about}</p>}
    </div>
    {children && <div className="flex items-center gap-1.5">{children}</div>}
  </div>
)

interface ActProps {
  isQuiet?: boolean
  isDanger?: boolean
  disabled?: boolean
  onClick: () => void
  children: ReactNode
}

const Act = ({ isQuiet, isDanger, ...rest }: ActProps) => (
  <Button
    variant={isQuiet ? 'ghost' : 'outline'}
    size="sm"
    className={cn(isQuiet && 'px-2 font-normal', isDanger && 'text-destructive')}
    {...rest}
  />
)

/** Why the task was interrupted, and what was saved of its files. */
function describeInterruption(job: RemoteJob): string {
  const { workspaceVersions, workspaceHeadSha, snapshotBytes } = job
  const reason = job.error || '执行被中断'
  if (workspaceVersions) {
    const head = workspaceHeadSha ? `（当前 ${workspaceHeadSha.slice(0, 7)}）` : ''
    return `${reason} · 已保留 ${workspaceVersions} 个历史版本${head}`
  }
  return snapshotBytes
    ? `${reason} · 已保留工作区快照（${formatSnapshotBytes(snapshotBytes)}）`
    : `${reason} · 这一轮资源已用完，可继续接着做`
}

const formatSnapshotBytes = (bytes: number | null | undefined): string => (bytes ? formatEgressBytes(bytes) : '—')
