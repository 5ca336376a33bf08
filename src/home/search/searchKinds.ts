import { chatMessageHref } from '@/core/navigation/chatLinks'
import type { SearchResult } from '@/services/SearchApi'

/** The kinds of search results, in the order in which they are shown. */
export const SEARCH_KINDS = [
  { key: 'diary', label: '日记' },
  { key: 'photo', label: '照片' },
  { key: 'note', label: '随记' },
  { key: 'todo', label: '待办' },
  { key: 'chat', label: '聊天' },
  { key: 'group', label: '群聊' },
  { key: 'attachment', label: '附件' },
  { key: 'goal', label: '目标' },
  { key: 'webpage', label: '网页' },
  { key: 'video', label: '视频' },
  { key: 'call', label: '通话' },
  { key: 'digest', label: '精选' },
] as const

export const ALL = 'all'
export const SEARCH_CATEGORIES: readonly { key: string; label: string }[] = [
  { key: ALL, label: '全部' },
  ...SEARCH_KINDS,
]

const encoded = encodeURIComponent

/**
 * The chat with 小汐 can't continue a task, so messages of cloud tasks and projects open in their own conversation. If no
 * task was created from a message, only the chat can show it.
 */
function messageHref(id: string, sessionId = ''): string {
  const [, kind, threadId = ''] = /^(task|project):(?!draft-)(.+)$/.exec(sessionId) ?? []
  if (!kind) return chatMessageHref(id, sessionId)
  return `${kind === 'task' ? '/tasks/detail' : '/project-conversation'}?id=${encoded(threadId)}`
}

/** The URL of a search result. */
export function searchHitHref({ id, type, title, date, extra = {} }: SearchResult): string {
  // With these parameters the drive opens the file itself, which may be in any folder.
  const file = `fileId=${encoded(id)}&filename=${encoded(title)}`
  const places: Partial<Record<string, string>> = {
    diary: `/diary-detail?id=${encoded(id)}`,
    note: `/notes?messageId=${encoded(id)}`,
    chat: messageHref(id, extra.sessionId),
    group: `/group-chat?groupId=${encoded(extra.groupId ?? '')}&messageId=${encoded(extra.messageId ?? id)}`,
    goal: `/goal-detail?id=${encoded(id)}`,
    todo: `/focus?todoId=${encoded(id)}`,
    webpage: `/pages?token=${encoded(id)}`,
    photo: `/album?photoId=${encoded(id)}`,
    video: `/drive?tab=videos&${file}`,
    call: '/call/records',
    attachment: `/drive?tab=files&${file}`,
    digest: `/daily-digest?date=${encoded(date.slice(0, 10))}`,
  }
  return places[type] ?? '/'
}
