import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { isFromDevice, madeOf, withLocalFallback } from '@/core/http/localFallback'
import { pathSegment } from '@/core/http/pathSegment'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { makes, sets } from '@/core/http/writes'
import { getDataOwner } from '@/localdata/currentUser'
import { changing } from '@/localdata/queryCache/recordsChanged'
import { changingOne, removing } from '@/localdata/queryCache/takeOutOfCopies'
import {
  offlineSnapshotParamsKey,
  readOfflineSnapshot,
  writeOfflineSnapshot,
} from '@/localdata/snapshots/offlineSnapshots'

export type FinanceType = 'income' | 'expense'

export interface FinanceRecordInput {
  /** Yuan, above 0. */
  amount: number
  type: FinanceType
  /** Its name. */
  category: string
  description: string
  /** YYYY-MM-DD */
  date: string
}

export interface FinanceRecord extends Omit<FinanceRecordInput, 'description'> {
  id: string
  subCategory?: string
  time?: string
  description?: string
  location?: string
  tags?: string[]
}

interface FinanceRecordPage {
  data: FinanceRecord[]
  /** There is a further page. */
  hasMore: boolean
  /** On all pages. */
  total?: number
}

interface FinanceRecordQuery {
  /** From 1 on. */
  page: number
  limit: number
  /** Moments, both included. */
  startDate?: string
  endDate?: string
}

export interface FinanceCategory {
  id?: string
  name: string
  /** An emoji. */
  icon: string
}

export interface FinanceStatistics {
  totalIncome: number
  totalExpense: number
  netIncome: number
  /** The percentage is that of income and expense together. */
  categoryBreakdown: { category: string; amount: number; percentage: number }[]
  trend: { date: string; income: number; expense: number }[]
}

export type FinancePeriod = 'day' | 'week' | 'month' | 'year'

/** The present period, or the days from one up to another, which no longer counts. */
export type StatisticsQuery = { period: FinancePeriod } | { startDate: string; endDate: string }

const SCOPE = 'finance'
/** A browser has six connections to a server, and what is pressed meanwhile needs one. */
const MOST_PAGES_AT_ONCE = 4

/** The server's answer, kept for the time without a link. */
async function keeping<T>(name: string, parameters: object | string, ask: () => Promise<T>): Promise<T> {
  const key = `${name}:${offlineSnapshotParamsKey(parameters)}`
  const owner = getDataOwner()
  const answer = await withLocalFallback(ask, async () => readOfflineSnapshot<T>(SCOPE, key))
  // An answer that comes after a sign-out must not be left to the next user.
  if (!isFromDevice(answer) && getDataOwner() === owner) writeOfflineSnapshot(SCOPE, key, answer)
  return answer
}

const isKnownType = ({ type }: { type: string }): boolean => type === 'income' || type === 'expense'

/** The user's books. */
export const financeApi = {
  getRecords: async (query: FinanceRecordQuery): Promise<FinanceRecordPage> =>
    keeping('records', query, async () => {
      const page = unwrapData(
        await typedApiClient.GET<FinanceRecordPage>('/finance/records', { params: { query: { ...query } } }),
      )
      return { ...page, data: page.data.filter(isKnownType) }
    }),
  getRecord: async (id: string) =>
    keeping('record', id, () => apiClient.get<FinanceRecord>(`/finance/records/${pathSegment(id)}`)),
  /** Sent again with the same `clientId`, a record is made only once. */
  createRecord: (record: FinanceRecordInput & { clientId: string }) =>
    changing(makes.post<FinanceRecord>('/finance/records', record), 'finance'),
  updateRecord: async (id: string, record: FinanceRecordInput) =>
    changingOne(sets.put<FinanceRecord>(`/finance/records/${pathSegment(id)}`, record), 'finance', id),
  deleteRecord: async (id: string) => removing(deleteOnce(`/finance/records/${pathSegment(id)}`), 'finance', id),
  getCategories: (type: FinanceType) =>
    keeping('categories', type, () => apiClient.get<FinanceCategory[]>(`/finance/categories?type=${type}`)),
  getStatistics: (query: StatisticsQuery) =>
    keeping('statistics', query, () =>
      apiClient.get<FinanceStatistics>(`/finance/statistics?${new URLSearchParams(query)}`),
    ),
}

type Span = Pick<FinanceRecordQuery, 'startDate' | 'endDate'>

/** All records of a span. */
export async function readAllRecords(span: Span = {}): Promise<FinanceRecord[]> {
  const { records, haveMoved } = await readPages(span)
  return haveMoved ? (await readPages(span)).records : records
}

/**
 * One after the other, the pages of some years take so long that a new bill seems not to be kept. Several at a time are
 * answered in any order: one that another device adds or deletes meanwhile may move others past two pages.
 */
async function readPages(span: Span) {
  // A record that was added meanwhile moves another one to the next page as well.
  const records = new Map<string, FinanceRecord>()
  const totals = new Set<number | undefined>()
  let source: unknown
  let next = 1
  for (let count = 1; ; count = Math.min(2 * count, MOST_PAGES_AT_ONCE)) {
    const pages = Array.from({ length: count }, () => financeApi.getRecords({ ...span, page: next++, limit: 100 }))
    // Those behind the last one don't matter.
    pages.forEach((page) => page.catch(() => undefined))
    for (const page of pages) {
      const answer = await page
      if (isFromDevice(answer)) source = answer
      totals.add(answer.total)
      for (const record of answer.data) records.set(record.id, record)
      if (!answer.hasMore || !answer.data.length)
        return { records: madeOf(source, [...records.values()]), haveMoved: totals.size > 1 && !source }
    }
  }
}
