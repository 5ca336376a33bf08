import { apiClient } from '@/core/http/apiClient'
import { streamEventSource, type StreamEvent } from '@/core/http/eventStream'
import { pathSegment } from '@/core/http/pathSegment'

export interface GroupBadge {
  unreadCount: number
  pendingInviteCount: number
  total: number
}

/** A group as lists show it. */
export interface Group {
  id: string
  name: string
  avatar?: string | null
  memberCount?: number
  unreadCount?: number
  lastMessage?: { content?: string; senderName?: string; createdAt?: string } | null
  updatedAt?: string
  [field: string]: unknown
}

export interface GroupStreamHandlers {
  onEvent(event: StreamEvent): void
  /** Tells whether the stream had been open before: then something may have been missed. */
  onOpen?(hadOpened: boolean): void
  onClose?(): void
  onError?(error: Error): void
}

type Body = Record<string, unknown>
type Quote = string | { quotedMessageId?: string; messageId?: string }

const group = (groupId: string): string => `/groups/${pathSegment(groupId)}`
const asError = (failure: unknown): Error => (failure instanceof Error ? failure : new Error(String(failure)))

const LONGEST_WAIT_MS = 30_000

/** Keeps a group's stream alive. It comes back after every break, but never after a refused login. */
function subscribe(groupId: string, handlers: GroupStreamHandlers): () => void {
  let isStopped = false
  let attempt = 0
  let hadOpened = false
  let controller = new AbortController()
  let timer: ReturnType<typeof setTimeout>

  const onEvent = (event: StreamEvent) => {
    if (event.type !== 'ping') attempt = 0
    handlers.onEvent(event)
  }
  const onOpen = () => {
    attempt = 0
    handlers.onOpen?.(hadOpened)
    hadOpened = true
  }
  const reconnect = () => {
    if (isStopped) return
    timer = setTimeout(() => void connect(), Math.min(1000 * 2 ** attempt, LONGEST_WAIT_MS))
    attempt += 1
  }
  const connect = async () => {
    controller = new AbortController()
    try {
      await streamEventSource(`${group(groupId)}/stream`, onEvent, controller.signal, onOpen)
      if (isStopped) return
      handlers.onClose?.()
    } catch (failure) {
      if (isStopped) return
      const error = asError(failure)
      handlers.onError?.(error)
      if (/Stream error: 40[13]/.test(error.message)) isStopped = true
    }
    reconnect()
  }

  void connect()
  return () => {
    isStopped = true
    clearTimeout(timer)
    controller.abort()
  }
}

/** Asks the assistant into a group's conversation and follows its answer. */
function streamAgentReply(groupId: string, content: string, handlers: GroupStreamHandlers, quote?: Quote): () => void {
  const { quotedMessageId, messageId } = typeof quote === 'string' ? { quotedMessageId: quote } : (quote ?? {})
  const query = new URLSearchParams({
    content,
    ...(quotedMessageId && { quotedMessageId }),
    ...(messageId && { messageId }),
  })
  const controller = new AbortController()
  const { signal } = controller
  void streamEventSource(`${group(groupId)}/ai/stream?${query.toString()}`, (event) => handlers.onEvent(event), signal)
    .catch((failure: unknown) => {
      if (!signal.aborted) handlers.onError?.(asError(failure))
    })
    .finally(() => {
      if (!signal.aborted) handlers.onClose?.()
    })
  return () => controller.abort()
}

export const GroupsApi = {
  createGroup: (body: Body) => apiClient.post<Group>('/groups', body),
  getGroups: () => apiClient.get<Group[]>('/groups'),
  getGroup: (groupId: string) => apiClient.get<Group>(group(groupId)),
  updateGroup: (groupId: string, body: Body) => apiClient.patch<Group>(group(groupId), body),
  dissolveGroup: (groupId: string) => apiClient.delete<unknown>(group(groupId)),

  previewInvite: <T>(code: string) => apiClient.get<T>(`/groups/invites/${pathSegment(code)}`),
  joinGroup: (code: string) => apiClient.post<Group>('/groups/join', { code }),
  inviteMember: (groupId: string, identifier: string) =>
    apiClient.post<unknown>(`${group(groupId)}/invites`, { identifier }),
  getPendingInvites: <T>() => apiClient.get<T>('/groups/invites/pending'),
  acceptInvite: <T>(id: string) => apiClient.post<T>(`/groups/invites/${pathSegment(id)}/accept`),
  declineInvite: <T>(id: string) => apiClient.post<T>(`/groups/invites/${pathSegment(id)}/decline`),
  getBadge: () => apiClient.get<GroupBadge>('/groups/badge'),
  resetInviteCode: <T>(groupId: string) => apiClient.post<T>(`${group(groupId)}/invite-code/reset`),

  getMembers: <T>(groupId: string) => apiClient.get<T>(`${group(groupId)}/members`),
  removeMember: (groupId: string, userId: string) =>
    apiClient.delete<unknown>(`${group(groupId)}/members/${pathSegment(userId)}`),

  getMessages: <T>(groupId: string, cursor?: string, limit = 30) =>
    apiClient.get<T>(`${group(groupId)}/messages`, { limit, cursor }),
  getMessagesAround: <T>(groupId: string, messageId: string) =>
    apiClient.get<T>(`${group(groupId)}/messages/around`, { messageId }),
  sendMessage: <T>(groupId: string, body: Body) => apiClient.post<T>(`${group(groupId)}/messages`, body),
  deleteMessage: (groupId: string, messageId: string) =>
    apiClient.delete<unknown>(`${group(groupId)}/messages/${pathSegment(messageId)}`),
  recallMessage: <T>(groupId: string, messageId: string) =>
    apiClient.post<T>(`${group(groupId)}/messages/${pathSegment(messageId)}/recall`),
  shareConversation: <T>(groupId: string, body: Body) => apiClient.post<T>(`${group(groupId)}/shares`, body),
  shareWebPage: <T>(groupId: string, body: Body) => apiClient.post<T>(`${group(groupId)}/shares/webpage`, body),
  markRead: (groupId: string) => apiClient.post<unknown>(`${group(groupId)}/read`),

  subscribe,
  streamAgentReply,
}
