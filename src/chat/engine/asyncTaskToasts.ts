import { earlyToast } from '@/ui/overlays/earlyToast'
import type { ChatMessage } from './types'
import type { EndedTask } from './useAsyncTaskPolling'

const DONE_TEXTS: Partial<Record<string, string>> = {
  create_diary: '✨ 管家已帮你整理好今天的日记，快来看看吧',
  generate_video: '🎬 视频生成好啦，快来看看吧',
}

/** Several open chats may follow the same task. The toast has the task's id, so it is shown only once. */
export function showTaskEndToast({ taskId, toolName, hasFailed }: EndedTask): void {
  const id = `async-task:${taskId}`
  const what = toolName === 'create_diary' ? '日记没有整理成' : '后台任务没有完成'
  if (hasFailed) earlyToast.error(`${what}，请稍后再试`, { id })
  else earlyToast.info(DONE_TEXTS[toolName] ?? '✨ 后台任务已完成，快来看看吧', { id })
}

/** Removes the placeholder card of a diary whose task has ended. The diary's own card is loaded with the history. */
export const withoutPendingDiary = (messages: ChatMessage[], taskId: string): ChatMessage[] =>
  messages.filter(
    ({ id, card }) => id !== `diary-loading-${taskId}` && !(card?.type === 'diary_pending' && card.taskId === taskId),
  )
