import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { isFromDevice, copyResultFlags, withLocalFallback } from '@/core/http/localFallback'
import { pathSegment } from '@/core/http/pathSegment'
import { typedApiClient, unwrapData } from '@/core/http/typedApiClient'
import { creates, sets } from '@/core/http/writes'
import { getDataOwner } from '@/localdata/currentUser'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { refreshAfterUpdate, refreshAfterDelete } from '@/localdata/queryCache/removeFromCache'
import {
  offlineSnapshotParamsKey,
  readOfflineSnapshot,
  writeOfflineSnapshot,
} from '@/localdata/snapshots/offlineSnapshots'

export type FinanceType = 'income' | 'expense'

export interface FinanceRecordInput {
  /** In yuan, greater than 0. */
  amount: number
  type: FinanceType
  /** The name of the category. */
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
  /** Whether there is another page. */
  hasMore: boolean
  /** The number of records on all pages. */
  total?: number
}

interface FinanceRecordQuery {
  /** The first page is 1. */
  page: number
  limit: number
  /** ISO times, like `endDate`. Both are included. */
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
  /** `percentage` is the category's share of the sum of all income and expenses. */
  categoryBreakdown: { category: string; amount: number; percentage: number }[]
  trend: { date: string; income: number; expense: number }[]
}

export type FinancePeriod = 'day' | 'week' | 'month' | 'year'

/** The current day, week, month or year, or the days from `startDate` up to, but not including, `endDate`. */
export type StatisticsQuery = { period: FinancePeriod } | { startDate: string; endDate: string }

const SCOPE = 'finance'
/** A browser opens at most six connections to a server, and the user's next action needs one of them. */
const MAX_PARALLEL_PAGES = 4

/** Returns the server's answer and stores it. If the server can't be reached, returns the stored answer. */
async function withSnapshot<T>(name: string, parameters: object | string, ask: () => Promise<T>): Promise<T> {
  const key = `${name}:${offlineSnapshotParamsKey(parameters)}`
  const owner = getDataOwner()
  const answer = await withLocalFallback(ask, async () => readOfflineSnapshot<T>(SCOPE, key))
  // An answer that arrives after a sign-out must not be stored for the next user.
  if (!isFromDevice(answer) && getDataOwner() === owner) writeOfflineSnapshot(SCOPE, key, answer)
  return answer
}

const isKnownType = ({ type }: { type: string }): boolean => type === 'income' || type === 'expense'

/** The user's income and expenses. */
export const financeApi = {
  getRecords: async (query: FinanceRecordQuery): Promise<FinanceRecordPage> =>
    withSnapshot('records', query, async () => {
      const page = unwrapData(
        await typedApiClient.GET<FinanceRecordPage>('/finance/records', { params: { query: { ...query } } }),
      )
      return { ...page, data: page.data.filter(isKnownType) }
    }),
  getRecord: async (id: string) =>
    withSnapshot('record', id, () => apiClient.get<FinanceRecord>(`/finance/records/${pathSegment(id)}`)),
  /** A repeated request with the same `clientId` creates no second record. */
  createRecord: (record: FinanceRecordInput & { clientId: string }) =>
    refreshAfter(creates.post<FinanceRecord>('/finance/records', record), 'finance'),
  updateRecord: async (id: string, record: FinanceRecordInput) =>
    refreshAfterUpdate(sets.put<FinanceRecord>(`/finance/records/${pathSegment(id)}`, record), 'finance', id),
  deleteRecord: async (id: string) =>
    refreshAfterDelete(deleteOnce(`/finance/records/${pathSegment(id)}`), 'finance', id),
  getCategories: (type: FinanceType) =>
    withSnapshot('categories', type, () => apiClient.get<FinanceCategory[]>(`/finance/categories?type=${type}`)),
  getStatistics: (query: StatisticsQuery) =>
    withSnapshot('statistics', query, () =>
      apiClient.get<FinanceStatistics>(`/finance/statistics?${new URLSearchParams(query)}`),
    ),
}

type Span = Pick<FinanceRecordQuery, 'startDate' | 'endDate'>

/** Reads all records between two times. */
export async function readAllRecords(span: Span = {}): Promise<FinanceRecord[]> {
  const { records, haveMoved } = await readPages(span)
  return haveMoved ? (await readPages(span)).records : records
}

/**
 * Reads all pages, several at the same time: with the records of some years, reading one page after the other would
 * take too long.
 *
 * If another device deletes a record meanwhile, the first record of a page moves to the page before it. If that page
 * was already read, the record is missing in the result. `haveMoved` says that this may have happened.
 */
async function readPages(span: Span) {
  // If a record is added meanwhile, the last record of a page moves to the next page and is read twice. The `Map` keeps
  // only one copy.
  const records = new Map<string, FinanceRecord>()
  const totals = new Set<number | undefined>()
  let source: unknown
  let next = 1
  for (let count = 1; ; count = Math.min(2 * count, MAX_PARALLEL_PAGES)) {
    const pages = Array.from({ length: count }, () => financeApi.getRecords({ ...span, page: next++, limit: 100 }))
    // After the last page, the loop below ends and doesn't await the other requests. So their failures are caught here.
    pages.forEach((page) => page.catch(() => undefined))
    for (const page of pages) {
      const answer = await page
      if (isFromDevice(answer)) source = answer
      totals.add(answer.total)
      for (const record of answer.data) records.set(record.id, record)
      if (!answer.hasMore || !answer.data.length)
        return { records: copyResultFlags(source, [...records.values()]), haveMoved: totals.size > 1 && !source }
    }
  }
}
