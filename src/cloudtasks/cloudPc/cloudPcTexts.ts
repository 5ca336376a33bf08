import { Download, Power, PowerOff, RotateCw, type LucideIcon } from 'lucide-react'
import type { CloudPc } from '@/services/ProjectsApi'

export type PowerAction = 'start' | 'stop' | 'restart'
export type CloudPcAction = PowerAction | 'update'
export type CloudPcVisualMode =
  | 'running'
  | 'booting'
  | 'restarting'
  | 'updating'
  | 'shutting-down'
  | 'stopped'
  | 'error'
  | 'unprovisioned'

interface StatusLook {
  label: string
  tone: 'good' | 'plain' | 'bad' | 'soft'
  visual: CloudPcVisualMode
  /** A temporary state, such as starting. The page polls more often until it ends. */
  isPassing?: true
}

const STATUSES: Partial<Record<string, StatusLook>> = {
  running: { label: '运行中', tone: 'good', visual: 'running' },
  stopped: { label: '已关机', tone: 'plain', visual: 'stopped' },
  error: { label: '异常', tone: 'bad', visual: 'error' },
  starting: { label: '开机中', tone: 'soft', visual: 'booting', isPassing: true },
  stopping: { label: '关机中', tone: 'soft', visual: 'shutting-down', isPassing: true },
  provisioning: { label: '开通中', tone: 'soft', visual: 'booting', isPassing: true },
  releasing: { label: '释放中', tone: 'soft', visual: 'shutting-down', isPassing: true },
}

/** `undefined` means that the state isn't loaded yet. An unknown status from a newer server is shown as it is. */
export function statusLook(pc: CloudPc | null | undefined): StatusLook {
  if (pc === undefined) return { label: '状态未知', tone: 'plain', visual: 'stopped' }
  const status = pc?.status
  if (!status) return { label: '未开通', tone: 'plain', visual: 'unprovisioned' }
  return STATUSES[status] ?? { label: status, tone: 'plain', visual: 'stopped' }
}

interface ActionTexts {
  action: CloudPcAction
  label: string
  icon: LucideIcon
  /** Why the action isn't available. */
  hint?: string
  confirm?: { title: string; text: string; label: string }
}

export const CLOUD_PC_ACTIONS: readonly ActionTexts[] = [
  { action: 'start', label: '开机', icon: Power },
  {
    action: 'stop',
    label: '关机',
    icon: PowerOff,
    hint: '有任务执行中或未开机时无法关机',
    confirm: {
      title: '关机云电脑？',
      text: '关机后正在执行的项目任务会全部停止，下次执行任务需要重新开机，约 30 秒。有任务执行中时无法关机。',
      label: '确认关机',
    },
  },
  {
    action: 'restart',
    label: '重启',
    icon: RotateCw,
    hint: '有任务执行中或未开机时无法重启',
    confirm: {
      title: '重启云电脑？',
      text: '重启期间节点会短暂离线，约 20~40 秒，期间项目任务无法执行。有任务执行中时无法重启。',
      label: '确认重启',
    },
  },
  {
    action: 'update',
    label: '更新',
    icon: Download,
    hint: '节点离线、有任务执行中或已是最新版本时无法更新',
    confirm: {
      title: '更新节点版本？',
      text: '更新会重启节点服务，期间节点短暂离线，约 30~90 秒，正在执行的项目任务可能中断。有任务执行中时无法更新。',
      label: '确认更新',
    },
  },
]

/**
 * Which actions the user can choose now. If the server's response doesn't say this, it depends on the PC's status.
 * Until the status is loaded, no action is available.
 */
export function availabilityOf(pc: CloudPc | null | undefined): Record<CloudPcAction, boolean> {
  if (pc === undefined) return { start: false, stop: false, restart: false, update: false }
  const { status, nodeOnline, node, power } = pc ?? {}
  const canUpdate = nodeOnline === true && node?.updateAvailable === true && node.updateStatus !== 'updating'
  return {
    start: power?.canStart ?? (!pc || status === 'stopped' || status === 'error'),
    stop: power?.canStop ?? (status === 'running' || status === 'starting'),
    restart: power?.canRestart ?? status === 'running',
    update: power?.canUpdate ?? (status === 'running' && canUpdate),
  }
}

export function describeUpdateFailure(node: CloudPc['node']): string | undefined {
  if (node?.updateStatus !== 'failed') return undefined
  const { currentBuildId, latestBuildId, updateError } = node
  if (currentBuildId && currentBuildId === latestBuildId) return undefined
  const reason = updateError?.trim()
  return reason ? `更新失败：${reason}` : '更新失败，请重试'
}

const PENDING_VISUALS: Record<CloudPcAction, CloudPcVisualMode> = {
  start: 'booting',
  stop: 'shutting-down',
  restart: 'restarting',
  update: 'updating',
}

export function visualModeOf(pc: CloudPc | null | undefined, pending: CloudPcAction | undefined): CloudPcVisualMode {
  if (pending) return PENDING_VISUALS[pending]
  return pc?.node?.updateStatus === 'updating' ? 'updating' : statusLook(pc).visual
}

export const formatIdleStop = (minutes: number): string => (minutes > 0 ? `空闲 ${minutes} 分钟自动关机` : '不自动关机')
export const formatRunningTasks = (count = 0): string => `正在运行 ${Math.max(count, 0)} 个 · 已完成和排队的不占用并发`
