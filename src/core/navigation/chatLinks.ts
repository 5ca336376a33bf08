import { actionSegmentHref } from '../pages/actionHub'

/** The assistant's main chat. */
export const DEFAULT_CHAT_SESSION_ID = 'chat'

export const isDefaultChatSession = (id: string | null | undefined): boolean => id === DEFAULT_CHAT_SESSION_ID

/** Whether this is the chat about one diary or one goal. */
export const isContextChatSession = (id: string | null | undefined): boolean => /^(diary|goal):/.test(id ?? '')

interface ChatPlace {
  sessionId?: string | null
  messageId?: string | null
}

export function chatHref({ sessionId, messageId }: ChatPlace = {}): string {
  const query = new URLSearchParams()
  if (sessionId && !isDefaultChatSession(sessionId)) query.set('sessionId', sessionId)
  if (messageId) query.set('messageId', messageId)
  return withQuery(query)
}

/** The URL that opens the chat and scrolls to one message. */
export const chatMessageHref = (messageId: string, sessionId?: string | null): string =>
  chatHref({ sessionId, messageId })

/** Converts old addresses: the chat used to be at "/chat", and old notifications and links still lead there. */
export function mapChatRoute(path: string): string {
  if (!/^\/chat\/?([?#]|$)/.test(path)) return path
  const { searchParams, hash } = new URL(path, 'https://app.invalid')
  const sessionId = searchParams.get('sessionId')
  if (!sessionId || isDefaultChatSession(sessionId)) searchParams.delete('sessionId')
  return withQuery(searchParams) + hash
}

export function resolveLegacyRoute(path: string): string {
  if (path === '/todos') return actionSegmentHref('todos')
  if (path === '/scheduled-tasks') return actionSegmentHref('tasks', 'scheduled')
  return mapChatRoute(path)
}

function withQuery(query: URLSearchParams): string {
  const text = query.toString()
  return text ? `/?${text}` : '/'
}
