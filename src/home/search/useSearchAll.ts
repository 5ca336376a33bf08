import { useEffect, useEffectEvent, useRef, useState } from 'react'
import type { PrivacyChange } from '@/chat/engine/history/privacyScrub'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { appLogger } from '@/core/log/appLogger'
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
  /** The search failed and nothing is cached, so it is unknown whether there are results. */
  hasFailed: boolean
  /**
   * The pages of results that were loaded for each kind of record. Empty while cached results are shown, because no
   * more can be loaded for them.
   */
  pagination: Partial<Record<string, KindPage>>
}

const NOTHING: SearchState = {
  results: [],
  isSearching: false,
  hasSearched: false,
  hasFailed: false,
  pagination: {},
}

const firstPages = (results: readonly SearchResult[]): SearchState['pagination'] =>
  Object.fromEntries(
    SEARCH_KINDS.map(({ key }) => {
      const hasMore = results.filter(({ type }) => type === key).length >= HITS_OF_A_KIND
      return [key, { page: 1, hasMore, loading: false }]
    }),
  )

/**
 * Removes results that are in the list already. If a record was created meanwhile, the last result of one page has
 * moved to the next page, so the server sends it twice.
 */
const withoutKnown = (more: readonly SearchResult[], known: readonly SearchResult[]) =>
  more.filter(({ id, type }) => !known.some((hit) => hit.id === id && hit.type === type))

/** Searches all kinds of records. Responses to earlier searches are ignored. */
export function useSearchAll() {
  const [state, setState] = useState(NOTHING)
  const turn = useRef(0)
  const asked = useRef<{ query: string; date?: string }>({ query: '' })
  /** Whether the server hasn't answered the current search yet. */
  const isUnanswered = useRef(false)
  const whenCurrent = (mine: number, change: (state: SearchState) => SearchState) => {
    if (turn.current === mine) setState(change)
  }

  const ask = async () => {
    const mine = (turn.current += 1)
    const { query, date } = asked.current
    const key: QueryKey = ['search', 'results', { query, date }]
    const show = (results: readonly SearchResult[], rest: Partial<SearchState> = {}) =>
      whenCurrent(mine, () => ({ ...NOTHING, hasSearched: true, results, ...rest }))
    try {
      const results = await SearchApi.searchAll(query, date)
      if (turn.current !== mine) return
      isUnanswered.current = false
      show(results, { pagination: firstPages(results) })
      void writeQueryCache(key, results)
    } catch (error) {
      appLogger.warnUnlessTransient('[Search] Global search failed', error)
      const copy = await readQueryCache<SearchResult[]>(key)
      // Offline, no response is expected, so this isn't shown as a failure.
      show(copy?.payload ?? [], { hasFailed: !copy && networkStatusMonitor.canRequest() })
    }
  }
  const search = async (query: string, date?: string) => {
    if (!query.trim() && !date) return
    asked.current = { query, date }
    isUnanswered.current = true
    setState((known) => ({ ...known, isSearching: true, hasSearched: true }))
    await ask()
  }
  const askAgain = useEffectEvent(() => {
    if (isUnanswered.current) void ask()
  })
  // Called when files were moved into or out of the private space, or deleted. Removes them from the results at once,
  // then searches again: the results may also contain chat messages with the name of a private file.
  const followPrivacy = useEffectEvent((event: Event) => {
    if (!state.hasSearched) return
    const { fileIds } = (event as CustomEvent<PrivacyChange>).detail
    setState((known) => ({ ...known, results: known.results.filter(({ id }) => !fileIds.includes(id)) }))
    void ask()
  })
  useEffect(() => {
    const stopWaiting = whenServerReturns(() => askAgain())
    window.addEventListener('privacy:vault-changed', followPrivacy)
    return () => {
      window.removeEventListener('privacy:vault-changed', followPrivacy)
      stopWaiting()
      // Makes the running search outdated. Otherwise a late response would be cached for another user who has signed in
      // meanwhile.
      turn.current += 1
    }
  }, [])

  const loadMoreByType = async (type: string) => {
    const known = state.pagination[type]
    if (!known?.hasMore || known.loading) return
    const mine = turn.current
    const page = known.page + 1
    const setKind = (change: Partial<KindPage>, more: readonly SearchResult[] = []) =>
      whenCurrent(mine, ({ results, pagination, ...rest }) => ({
        ...rest,
        results: [...results, ...withoutKnown(more, results)],
        pagination: { ...pagination, [type]: { ...known, ...change } },
      }))
    setKind({ loading: true })
    try {
      const { results, hasMore } = await SearchApi.searchByType({ type, page, ...asked.current })
      setKind({ page, hasMore, loading: false }, results)
    } catch (error) {
      appLogger.warnUnlessTransient('[Search] Load more failed', error, { type, page })
      setKind({ loading: false })
    }
  }

  const clearResults = () => {
    turn.current += 1
    isUnanswered.current = false
    setState(NOTHING)
  }
  return {
    ...state,
    search,
    retry: () => void search(asked.current.query, asked.current.date),
    loadMoreByType,
    clearResults,
  }
}
