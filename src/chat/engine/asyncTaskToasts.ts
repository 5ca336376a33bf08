import { earlyToast } from '@/ui/overlays/earlyToast'
import type { ChatMessage } from './types'
import type { RunningTask } from './useAsyncTaskPolling'

const DONE_TEXTS: Partial<Record<string, string>> = {
  create_diary: '✨ 管家已帮你整理好今天的日记，快来看看吧',
  generate_video: '🎬 视频生成好啦，快来看看吧',
}

/** Several open chats may follow the same task. The toast has the task's id, so it is shown only once. */
export function showTaskDoneToast({ taskId, toolName }: RunningTask): void {
  earlyToast.info(DONE_TEXTS[toolName] ?? '✨ 后台任务已完成，快来看看吧', { id: `async-task:${taskId}` })
}

/** Removes the placeholder card of a diary that is now finished. The diary's own card is loaded with the history. */
export const withoutPendingDiary = (messages: ChatMessage[], taskId: string): ChatMessage[] =>
  messages.filter(
    ({ id, card }) => id !== `diary-loading-${taskId}` && !(card?.type === 'diary_pending' && card.taskId === taskId),
  )
