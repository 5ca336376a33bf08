import { formatTodayOrDateTime } from '@/core/text/dateTexts'
import { formatFileSize } from '@/core/text/formatFileSize'
import type { Project, ProjectEnvironment } from '@/services/ProjectsApi'

export const PROJECT_NAME_MAX_LENGTH = 30
const UNKNOWN = '—'

export function isValidProjectName(name: string): boolean {
  // Counts an emoji as one character, as users do.
  const { length } = Array.from(name.trim())
  return length > 0 && length <= PROJECT_NAME_MAX_LENGTH
}

export const formatProjectCounts = ({ taskCount, activeTaskCount }: Project): string =>
  `${taskCount} 个项目会话${activeTaskCount > 0 ? ` · 进行中 ${activeTaskCount}` : ''}`

export function formatLatestTaskTime(lastTaskAt: string | null | undefined, today: string): string {
  const time = lastTaskAt && formatTodayOrDateTime(lastTaskAt, today)
  return time ? `最近任务 ${time}` : '还没有任务'
}

/** The project for a new conversation: the one in which the user worked last, otherwise the default one. */
export function pickDefaultProject(projects: readonly Project[]): Project | undefined {
  const timeOf = ({ lastTaskAt }: Project) => Date.parse(lastTaskAt ?? '') || 0
  const latest = projects.reduce<Project | undefined>(
    (best, project) => (timeOf(project) > (best ? timeOf(best) : 0) ? project : best),
    undefined,
  )
  return latest ?? projects.find(({ isDefault }) => isDefault) ?? projects[0]
}

/** Owner and name of a repository. */
export const formatRepoLabel = (repoUrl: string | null | undefined): string =>
  (repoUrl ?? '')
    .replace(/^https?:\/\/(www\.)?github\.com\//, '')
    .replace(/^git@github\.com:/, '')
    .replace(/\.git$/, '')
    .replace(/\/$/, '')

const isGiven = (value: number | null | undefined): value is number => Number.isFinite(value)
const sizeFrom = (value: number | null | undefined, least: number): string | undefined =>
  isGiven(value) && value >= least ? formatFileSize(value) : undefined

type Environment = ProjectEnvironment | null | undefined

export function formatStorageUsage(environment: Environment): string {
  const total = sizeFrom(environment?.storage?.totalBytes, 1)
  const used = sizeFrom(environment?.storage?.usedBytes, 0)
  if (!total) return UNKNOWN
  return used ? `已用 ${used} / ${total}` : total
}

export function formatCpuUsage(environment: Environment): string {
  const { usagePct, cores, freqMhz } = environment?.cpu ?? {}
  const parts = [
    isGiven(usagePct) && `${Math.round(usagePct)}%`,
    isGiven(cores) && cores > 0 && `${cores} 核`,
    isGiven(freqMhz) &&
      freqMhz > 0 &&
      (freqMhz >= 1000 ? `${(freqMhz / 1000).toFixed(1)} GHz` : `${Math.round(freqMhz)} MHz`),
  ]
  return parts.filter(Boolean).join(' · ') || UNKNOWN
}

export function formatMemoryUsage(environment: Environment): string {
  const { totalBytes, usedBytes, usedPct } = environment?.memory ?? {}
  const total = sizeFrom(totalBytes, 1)
  const used = sizeFrom(usedBytes, 0)
  if (used) return total ? `已用 ${used} / ${total}` : `已用 ${used}`
  return total ?? (isGiven(usedPct) ? `${Math.round(usedPct)}%` : UNKNOWN)
}

export function formatNetworkUsage(environment: Environment): string {
  const { network } = environment ?? {}
  if (!network || (network.rxBps === null && network.txBps === null)) return UNKNOWN
  const rate = (value: number | null | undefined) => (isGiven(value) ? `${formatFileSize(value)}/s` : UNKNOWN)
  return `收 ${rate(network.rxBps)} · 发 ${rate(network.txBps)}`
}
