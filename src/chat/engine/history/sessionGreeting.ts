import { appLogger } from '@/core/log/appLogger'
import { formatClockTime } from '@/core/text/dateTexts'
import { AiApi } from '@/services/AiApi'
import type { ChatCardData } from '../cards/types'
import type { ChatMessage } from '../types'

export interface DiaryChatContext {
  id?: string
  content?: string
  /** The diary's date as text. */
  title?: string
  time?: string
}

export interface GoalChatContext {
  id?: string
  title?: string
  description?: string
}

export interface ChatSurface {
  sessionId?: string
  /** What the conversation is for, such as `diary`. The server is told this for its greeting and replies. */
  scene?: string
  diaryContext?: DiaryChatContext
  goalContext?: GoalChatContext
  /**
   * The record that the conversation is about. It is shown as a card, and in an empty conversation it is sent as the
   * first message.
   */
  initialCard?: ChatCardData
}

/** Scenes in which an empty conversation begins with the server's general greeting. */
const GENERAL_SCENES = ['assistant', 'goal-create', 'goal-discovery', 'star-insight', 'daily_note', 'group']

function defaultChatGreeting(): ChatMessage {
  const hour = new Date().getHours()
  const words = hour < 6 ? '夜深了' : hour < 12 ? '早上好' : hour < 18 ? '下午好' : '晚上好'
  return {
    id: `greeting-default-${Date.now()}`,
    role: 'assistant',
    type: 'text',
    timestamp: '刚刚',
    content: `${words}！有什么想和我聊聊的吗？`,
  }
}

/** Creates the greeting of an empty conversation, with the card of the record that it is about. */
export async function buildSessionGreeting(surface: ChatSurface): Promise<ChatMessage[]> {
  const greeting = surface.scene ? await askForGreeting(surface) : defaultChatGreeting()
  const card = surfaceCard(surface)
  if (!card) return [greeting]
  const id = `system-card-${Date.now()}`
  return [{ id, role: 'system', type: 'card', content: '', timestamp: formatClockTime(new Date()), card }, greeting]
}

async function askForGreeting({ scene, sessionId, diaryContext, goalContext }: ChatSurface): Promise<ChatMessage> {
  try {
    const { id, message } = (await AiApi.greeting({
      scene: GENERAL_SCENES.includes(scene!) ? 'general' : scene,
      ...(scene === 'diary' && diaryContext && { diaryId: diaryContext.id }),
      ...(scene === 'goal' && goalContext && { goalId: goalContext.id }),
      ...(sessionId && { sessionId }),
    })) as { id?: string; message: string }
    return {
      id: id ?? `greeting-${Date.now()}`,
      role: 'assistant',
      type: 'text',
      content: message,
      timestamp: '刚刚',
    }
  } catch (failure) {
    appLogger.error('[Chat] Failed to get greeting', { error: String(failure) })
    return defaultChatGreeting()
  }
}

/** Returns the card of the record that the chat is about. */
function surfaceCard({ scene, diaryContext, initialCard }: ChatSurface): ChatCardData | null {
  if (scene === 'diary' && diaryContext?.id) {
    const { id, content = '', title = '', time = '' } = diaryContext
    return { type: 'diary', id, content, date: title, time }
  }
  return scene === 'goal' && initialCard ? initialCard : null
}
