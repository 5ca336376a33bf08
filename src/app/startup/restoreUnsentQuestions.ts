import { restoreUnsentTexts, type ChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { isNotFound } from '@/core/http/ApiError'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { DEFAULT_CHAT_SESSION_ID } from '@/core/navigation/chatLinks'
import { getCurrentUserId } from '@/localdata/currentUser'
import { AiApi } from '@/services/AiApi'
import { GroupsApi } from '@/services/GroupsApi'
import { MessageApi } from '@/services/MessageApi'

const CHAT_SCOPE = /^chat:([^:]+)/
/**
 * Matches the chat about one diary or goal, even if the question was written on the record's own page. The messages of
 * these chats are in the main chat, which is requested without an id.
 */
const RECORD_CHAT_SCOPE = /:(?:diary|goal):/
/** Matches the conversation of a cloud task or a project. */
const WORK_SCOPE = /^chat:((?:task|project):.+)/
const GROUP_SCOPE = /^group:(.+)/
/** How far the clocks of the device and the server may differ. */
const CLOCK_TOLERANCE_MS = 300_000

let stopWaiting: (() => void) | undefined

/**
 * If the app was closed while it was sending a message, puts the text back into the composer, unless the server has
 * received the message.
 */
export async function restoreUnsentQuestions(): Promise<void> {
  stopWaiting?.()
  stopWaiting = undefined
  try {
    await restoreUnsentTexts(hasArrived)
  } catch (failure) {
    stopWaiting = whenServerReturns(() => void restoreUnsentQuestions())
    appLogger.warn('[ChatDraft] 未能核对上次未发完的内容', { error: failureText(failure) })
  }
}

async function hasArrived(scope: string, draft: ChatDraft): Promise<boolean> {
  const groupId = GROUP_SCOPE.exec(scope)?.[1]
  if (groupId) return hasArrivedInGroup(groupId, draft)
  if (scope === 'task:new') return (await import('@/cloudtasks/create/hasBecomeTask')).hasBecomeTask(draft)
  const workId = WORK_SCOPE.exec(scope)?.[1]
  if (workId) {
    const messages = await MessageApi.list({ source: 'chat', sessionId: workId, limit: 30 })
    const own = messages.find(({ role, content, timestamp }) => role === 'user' && isSame(draft, content, timestamp))
    if (!own || !draft.files) return !!own
    // A message with files needs two requests: one stores it, and the next one starts the work. If the app was closed
    // between them, the message counts as unsent.
    return (await import('@/cloudtasks/thread/hasBegunWork')).hasBegunWork(workId, own)
  }
  const sessionId = RECORD_CHAT_SCOPE.test(scope) ? undefined : (CHAT_SCOPE.exec(scope)?.[1] ?? DEFAULT_CHAT_SESSION_ID)
  const { messages } = await AiApi.getChatHistory({ sessionId, limit: 30 })
  const isThere = messages.some(({ role, content, timestamp }) => role === 'user' && isSame(draft, content, timestamp))
  // The open chat may have loaded its messages just before the server received the question. This event makes the chat
  // load the new messages at once.
  if (isThere) window.dispatchEvent(new Event('chat-question-arrived'))
  return isThere
}

const isSame = ({ text, updatedAt }: ChatDraft, content: unknown, at: unknown): boolean =>
  typeof content === 'string' &&
  content.trim() === text.trim() &&
  Date.parse(String(at)) > updatedAt - CLOCK_TOLERANCE_MS

async function hasArrivedInGroup(groupId: string, draft: ChatDraft): Promise<boolean> {
  try {
    const { messages } = await GroupsApi.getMessages(groupId)
    return messages.some(
      ({ author, content, createdAt }) => author?.id === getCurrentUserId() && isSame(draft, content, createdAt),
    )
  } catch (failure) {
    // The group no longer exists, so there is no place to return the text to.
    if (isNotFound(failure)) return true
    throw failure
  }
}
