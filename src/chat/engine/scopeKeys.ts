import { normalizeRoutePath } from '@/core/pages/routePath'

interface ChatScope {
  sessionId?: string | null
  scene?: string | null
  groupId?: string | null
  pagePath?: string | null
}

/** Returns the key under which the draft of a text field is stored. */
export function chatScopeKey({ sessionId, scene, groupId, pagePath }: ChatScope = {}): string {
  if (sessionId && scene) return `chat:${sessionId}:${scene}`
  if (scene) return `scene:${scene}`
  if (sessionId) return `chat:${sessionId}`
  if (groupId) return `group:${groupId}`
  return pagePath ? `page:${pagePath}` : 'chat:default'
}

/**
 * Returns the key under which the unsent text, attachments and recordings of the chat about a diary or goal are stored.
 * A record that was created offline gets another id when it is synced, but its `clientId` stays the same.
 */
export const recordChatKey = (kind: 'diary' | 'goal', { id, clientId }: { id: string; clientId?: string }): string =>
  `${kind}:${clientId ?? id}`

export const pageScopeKey = (path: string): string => `page:${path || '/'}`

const BASE_PATH = import.meta.env.BASE_URL.replace(/\/$/, '')

export function routeScopeKey(route: string): string {
  const path = normalizeRoutePath(route)
  return pageScopeKey(`${BASE_PATH}${path === '/' ? '' : path}/`)
}
