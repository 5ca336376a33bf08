import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'

export const DailyDigestApi = {
  list: <T>(limit = 30) => apiClient.get<T>('/daily-digest', { limit }),
  latest: <T>() => apiClient.get<T>('/daily-digest/latest'),
  getByDate: <T>(date: string) => apiClient.get<T>('/daily-digest/item', { date }),
  likes: <T>() => apiClient.get<T>('/daily-digest/likes'),
  generateToday: <T>() => apiClient.post<T>('/daily-digest/generate'),
  feedback: <T>(id: string, feedback: Record<string, unknown>) =>
    apiClient.post<T>(`/daily-digest/${pathSegment(id)}/feedback`, feedback),
}

const APP_STORE = /apps\.apple\.com|itunes\.apple\.com|app store|应用商店/i

interface DigestItem {
  kind?: string
  sourceUrl?: string
}

/** Whether a recommended thing is an app; older entries say so only by where they lead. */
export const isAppRecommendation = (item: DigestItem | null | undefined): boolean =>
  Boolean(item) && (item!.kind ? item!.kind === 'app' : APP_STORE.test(item!.sourceUrl ?? ''))

const QUOTE_PAIRS = ['《》', '〈〉', '「」', '『』', '“”', '""', "''"]

/** 《三体》 → 三体, but 《甲》和《乙》 stays as it is. */
export function stripTitleQuotes(title: string | null | undefined): string {
  const text = title?.trim() ?? ''
  for (const [open, close] of QUOTE_PAIRS) {
    const end = text.startsWith(open!) ? text.indexOf(close!, 1) : -1
    const inner = text.slice(1, end).trim()
    const rest = text.slice(end + 1)
    if (end > 0 && inner && !rest.includes(open!)) return stripTitleQuotes(inner + rest)
  }
  return text
}
