/*
 * Maps the state of a generation to the label and the optional detail line that the user reads,
 * both through `shownStatus`, so that the two describe the same stage.
 */
import type { WorkspaceGeneration } from '@/services/workspaceRecords'

const LABELS: Partial<Record<string, string>> = {
  pending: '正在创建改造任务',
  queued: '等待执行',
  booting: '正在启动云电脑',
  'boot-error': '云电脑启动遇到问题，正在重试',
  running: '正在改造工作台',
  done: '正在检查页面草稿',
  ready: '新版工作台待预览',
  applied: '已应用到zu',
  superseded: '已被新版本取代',
  failed: '改造未完成',
  canceled: '已取消改造',
}

/** While a request is queued, the status of its cloud task is shown, because it is more precise. */
export const shownStatus = ({ status, executionStatus }: WorkspaceGeneration): string =>
  status === 'queued' ? (executionStatus ?? 'queued') : status

/**
 * A status without an entry in `LABELS` gets the generic text instead of an empty label.
 */
export const generationLabel = (generation: WorkspaceGeneration): string =>
  LABELS[shownStatus(generation)] ?? '正在准备改造'

/**
 * An error takes precedence over the status, even if the generation isn't marked as failed.
 */
export function generationDetail(generation: WorkspaceGeneration): string | undefined {
  const { error, currentStep, summary, conversationId } = generation
  if (error) return error
  switch (shownStatus(generation)) {
    case 'running':
      return currentStep
    case 'ready':
      return [summary, '检查页面后即可应用到zu'].filter(Boolean).join('。')
    case 'booting':
      return '云电脑就绪后会自动执行，可以先离开'
    case 'queued':
      return conversationId ? '云电脑已就绪，等待领取任务' : undefined
    default:
      return undefined
  }
}
