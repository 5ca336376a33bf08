import { apiClient } from '@/core/http/apiClient'
import { pathSegment } from '@/core/http/pathSegment'
import { sets } from '@/core/http/writes'

export interface DigestBook {
  bookTitle: string
  author?: string
  /** Markdown. */
  reason?: string
  excerpt?: string
  /** Where the excerpt was taken from. */
  source?: string
  sourceUrl?: string
  /** "app" for an app; absent in older entries. */
  kind?: string
}

export interface DigestArticle {
  title: string
  url: string
  source?: string
  /** Markdown. */
  summary?: string
  comment?: string
}

export interface DailyDigestSummary {
  id?: string
  /** YYYY-MM-DD */
  date: string
  /** "ready" or "failed"; any other value means that the digest is still being written. */
  status: string
  pushContent?: string
}

export interface DailyDigest extends DailyDigestSummary {
  intro?: string | null
  readMinutes?: number | null
  book?: DigestBook | null
  articles?: DigestArticle[]
  themes?: { keyword: string; evidence?: string }[]
}

export const DailyDigestApi = {
  list: (limit = 30) => apiClient.get<DailyDigestSummary[]>('/daily-digest', { limit }),
  latest: () => apiClient.get<DailyDigest | null | undefined>('/daily-digest/latest'),
  getByDate: (date: string) => apiClient.get<DailyDigest | null | undefined>('/daily-digest/item', { date }),
  likes: () => apiClient.get('/daily-digest/likes'),
  generateToday: () => sets.post('/daily-digest/generate'),
  feedback: async (id: string, feedback: Record<string, unknown>) =>
    sets.post(`/daily-digest/${pathSegment(id)}/feedback`, feedback),
}

const APP_STORE = /apps\.apple\.com|itunes\.apple\.com|app store|应用商店/i

/** Whether a recommendation is an app. Older entries have no `kind`, so their `sourceUrl` decides. */
export const isAppRecommendation = (item: Pick<DigestBook, 'kind' | 'sourceUrl'> | null | undefined): boolean =>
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
