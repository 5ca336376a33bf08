import { putChatCard } from '@/chat/engine/cards/store'
import type { ChatCardData } from '@/chat/engine/cards/types'
import { refreshNavLayout } from '@/shell/navigation/navLayout'
import type { ToolResultHandler } from '../reply/ReplyRun'
import type { ReplyMessage } from '../types'
import { assistantToolWorked, assistantWrote } from './assistantWrites'
import { runDeviceTool } from './deviceTools'

interface ToolOutcome {
  name?: string
  success?: boolean
  noContent?: boolean
  error?: string
  result?: {
    success?: boolean
    data?: unknown
    financeCard?: ChatCardData
    noContent?: boolean
    error?: string
    approval?: unknown
  }
}

const EMPTY_DIARY = '📝 今天还没有随记内容，无法整理日记。你可以先记录一些随记，然后再来整理哦～'

function diaryOutcome({ success, noContent, error, result }: ToolOutcome) {
  return (reply: ReplyMessage): ReplyMessage => {
    if (noContent || result?.noContent)
      return { ...reply, content: EMPTY_DIARY, thinking: undefined, isStreaming: false }
    return success || result?.success ? reply : { ...reply, content: `❌ ${error || result?.error || '整理失败'}` }
  }
}

const addFinanceId = (id: string) => (reply: ReplyMessage) => ({
  ...reply,
  savedFinanceIds: [...new Set([...(reply.savedFinanceIds ?? []), id])],
})

/**
 * Handles the result of a tool that ran on the server. Updates the reply, reloads open lists, and does what the device
 * has to do, such as starting a timer.
 */
export const handleToolResult: ToolResultHandler = (data, reply) => {
  const outcome = data as ToolOutcome
  const { name, success, result } = outcome
  if (!name) return
  if (result?.success)
    // Not awaited: the reply must go on while the tool's code is being loaded.
    void runDeviceTool(name, result.data)
  switch (name) {
    case 'create_finance_record':
    case 'update_finance_record': {
      const card = result?.success ? result.financeCard : undefined
      if (card?.type !== 'finance' || typeof card.id !== 'string') break
      putChatCard(card)
      assistantWrote(card.type)
      reply.change(addFinanceId(card.id))
      break
    }
    case 'create_diary':
      reply.change(diaryOutcome(outcome))
      break
    case 'generate_image':
      if (result?.success === false || result?.approval) reply.change((now) => ({ ...now, pendingImage: undefined }))
      break
    case 'run_complex_task':
      reply.onComplexTaskStarted()
  }
  if (success || result?.success) assistantToolWorked(name)
  // A failed tool may have changed a part of the layout, so the layout is loaded again.
  else if (name === 'update_navigation_layout') void refreshNavLayout()
}
