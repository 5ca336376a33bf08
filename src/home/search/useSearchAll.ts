import { useRef, useState } from 'react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { readQueryCache, writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import type { QueryKey } from '@/localdata/queryCache/stableQueryKey'
import { SearchApi, type SearchResult } from '@/services/SearchApi'
import { SEARCH_KINDS } from './searchKinds'

const HITS_OF_A_KIND = 10

export interface KindPage {
  page: number
  hasMore: boolean
  loading: boolean
}

interface SearchState {
  results: readonly SearchResult[]
  isSearching: boolean
  hasSearched: boolean
  /** Empty where there is nothing more to be asked for. */
  pagination: Partial<Record<string, KindPage>>
}

const NOTHING: SearchState = { results: [], isSearching: false, hasSearched: false, pagination: {} }

const firstPages = (results: readonly SearchResult[]): SearchState['pagination'] =>
  Object.fromEntries(
    SEARCH_KINDS.map(({ key }) => {
      const hasMore = results.filter(({ type }) => type === key).length >= HITS_OF_A_KIND
      return [key, { page: 1, hasMore, loading: false }]
    }),
  )

/** One search over everything. Answers to an earlier question change nothing any more. */
export function useSearchAll() {
  const [state, setState] = useState(NOTHING)
  const turn = useRef(0)
  const asked = useRef<{ query: string; date?: string }>({ query: '' })
  const whenCurrent = (mine: number, change: (state: SearchState) => SearchState) => {
    if (turn.current === mine) setState(change)
  }

  const search = async (query: string, date?: string) => {
    if (!query.trim() && !date) return
    const mine = (turn.current += 1)
    asked.current = { query, date }
    setState((known) => ({ ...known, isSearching: true, hasSearched: true }))
    const key: QueryKey = ['search', 'results', { query, date }]
    const show = (results: readonly SearchResult[], pagination: SearchState['pagination'] = {}) =>
      whenCurrent(mine, () => ({ results, pagination, isSearching: false, hasSearched: true }))
    if (!networkStatusMonitor.canRequest()) {
      show((await readQueryCache<SearchResult[]>(key))?.payload ?? [])
      return
    }
    try {
      const results = await SearchApi.searchAll(query, date)
      show(results, firstPages(results))
      if (turn.current === mine) void writeQueryCache(key, results)
    } catch (error) {
      appLogger.warnUnlessTransient('[Search] Global search failed', failureText(error))
      show([])
    }
  }

  const loadMoreByType = async (type: string) => {
    const known = state.pagination[type]
    if (!known?.hasMore || known.loading) return
    const mine = turn.current
    const page = known.page + 1
    const setKind = (change: Partial<KindPage>, more: readonly SearchResult[] = []) =>
      whenCurrent(mine, ({ results, pagination, ...rest }) => ({
        ...rest,
        results: [...results, ...more],
        pagination: { ...pagination, [type]: { ...known, ...change } },
      }))
    setKind({ loading: true })
    try {
      const { results, hasMore } = await SearchApi.searchByType({ type, page, ...asked.current })
      setKind({ page, hasMore, loading: false }, results)
    } catch (error) {
      appLogger.warnUnlessTransient('[Search] Load more failed', { error: failureText(error), type, page })
      setKind({ loading: false })
    }
  }

  const clearResults = () => {
    turn.current += 1
    setState(NOTHING)
  }
  return { ...state, search, loadMoreByType, clearResults }
}
