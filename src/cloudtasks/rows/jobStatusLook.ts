import {
  Ban,
  CircleCheck,
  CirclePause,
  CircleQuestionMark,
  CircleX,
  Cpu,
  Hourglass,
  KeyRound,
  LoaderCircle,
  type LucideIcon,
} from 'lucide-react'
import { JOB_STATUS_LABELS } from '@/services/remoteJobStatus'

interface JobStatusLook {
  label: string
  icon: LucideIcon
  /** Classes for the colours of the status icon. */
  tone: string
  spins?: true
}

const NEUTRAL = 'bg-fill text-muted-foreground'
const ACCENT = 'bg-primary-soft text-primary'
const CARE = 'bg-warning-soft text-warning'

const LOOKS: Readonly<Partial<Record<string, Omit<JobStatusLook, 'label'>>>> = {
  queued: { icon: Hourglass, tone: NEUTRAL },
  claimed: { icon: Cpu, tone: ACCENT },
  running: { icon: LoaderCircle, tone: ACCENT, spins: true },
  waiting_input: { icon: KeyRound, tone: CARE },
  waiting_question: { icon: CircleQuestionMark, tone: ACCENT },
  paused: { icon: CirclePause, tone: CARE },
  done: { icon: CircleCheck, tone: 'bg-success-soft text-success' },
  failed: { icon: CircleX, tone: 'bg-destructive-soft text-destructive' },
  canceled: { icon: Ban, tone: NEUTRAL },
  skipped: { icon: Ban, tone: NEUTRAL },
}
/** Scheduled runs, which are listed among the tasks, can have the status "skipped". */
const LABELS: Readonly<Partial<Record<string, string>>> = { ...JOB_STATUS_LABELS, skipped: '已跳过' }

/** Label, icon and colours of a status. An unknown status from a newer server is shown as it is. */
export function jobStatusLook(status: string | null | undefined): JobStatusLook {
  const look = LOOKS[status ?? '']
  if (look) return { ...look, label: LABELS[status!]! }
  return { icon: CircleQuestionMark, tone: NEUTRAL, label: status?.trim() || '未知状态' }
}
