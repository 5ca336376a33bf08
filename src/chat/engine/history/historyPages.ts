import { AiApi } from '@/services/AiApi'
import { normalizeChatMessages } from '../messages/normalizeChatMessages'
import type { ChatHistoryPage } from './chatHistoryCache'
import { buildSessionGreeting, type ChatSurface } from './sessionGreeting'

export const PAGE_SIZE = 20

type Answer = Awaited<ReturnType<typeof AiApi.getChatHistory>>

const pageOf = async ({ messages, nextCursor, hasMore }: Answer): Promise<ChatHistoryPage> => ({
  messages: await normalizeChatMessages(messages),
  cursor: nextCursor,
  hasMore,
})

/** Loads the page before `cursor`, or the newest page if there is no cursor. */
export const readPage = async (sessionId: string | undefined, cursor?: string | null): Promise<ChatHistoryPage> =>
  pageOf(await AiApi.getChatHistory({ sessionId, cursor: cursor ?? undefined, limit: PAGE_SIZE }))

export const readAround = async (messageId: string, limit = PAGE_SIZE): Promise<ChatHistoryPage> =>
  pageOf(await AiApi.getChatHistoryAround({ messageId, limit }))

/** Loads the newest page. For an empty conversation it returns a greeting. */
export async function readFirstPage(sessionId: string | undefined, surface: ChatSurface): Promise<ChatHistoryPage> {
  const page = await readPage(sessionId)
  if (page.messages.length) return page
  return { messages: await buildSessionGreeting(surface), cursor: null, hasMore: false }
}
