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

/** The page before the cursor's place, or the newest one. */
export const readPage = async (sessionId: string | undefined, cursor?: string | null): Promise<ChatHistoryPage> =>
  pageOf(await AiApi.getChatHistory({ sessionId, cursor: cursor ?? undefined, limit: PAGE_SIZE }))

export const readAround = async (messageId: string, limit = PAGE_SIZE): Promise<ChatHistoryPage> =>
  pageOf(await AiApi.getChatHistoryAround({ messageId, limit }))

/** A conversation in which nothing was said begins with a greeting. */
export async function readFirstPage(sessionId: string | undefined, surface: ChatSurface): Promise<ChatHistoryPage> {
  const page = await readPage(sessionId)
  if (page.messages.length) return page
  return { messages: await buildSessionGreeting(surface), cursor: null, hasMore: false }
}
