import { act, renderHook, waitFor } from '@testing-library/react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { SearchApi, type SearchResult } from '@/services/SearchApi'
import { useSearchAll } from './useSearchAll'

const todos = (from: number, count: number): SearchResult[] =>
  Array.from({ length: count }, (_, at) => ({
    id: String(from + at),
    type: 'todo',
    title: '去江边',
    date: '2026-03-05',
  }))

const searchAll = vi.spyOn(SearchApi, 'searchAll')

beforeEach(() => {
  appLogger.enableConsoleLog = false
  searchAll.mockReset()
})
afterEach(() => networkStatusMonitor.holdOffline(false))

test('a search that got no answer shows the saved one, or says that it failed; without a link it says neither', async () => {
  const { result } = renderHook(() => useSearchAll())
  searchAll.mockResolvedValueOnce(todos(0, 2))
  await act(() => result.current.search('江边'))
  searchAll.mockRejectedValue(new Error('HTTP 502'))
  await act(() => result.current.search('山上'))
  expect(result.current).toMatchObject({ results: [], hasFailed: true, isSearching: false })
  await act(() => result.current.search('江边'))
  expect(result.current).toMatchObject({ results: todos(0, 2), hasFailed: false, pagination: {} })

  networkStatusMonitor.holdOffline(true)
  await act(() => result.current.search('山上'))
  expect(result.current).toMatchObject({ results: [], hasSearched: true, hasFailed: false })
  // The link is back: what was not found then may well be there.
  searchAll.mockResolvedValue(todos(5, 1))
  act(() => networkStatusMonitor.holdOffline(false))
  await waitFor(() => expect(result.current.results).toEqual(todos(5, 1)))
})

test('a record written since the first page puts no hit on the list twice', async () => {
  const { result } = renderHook(() => useSearchAll())
  searchAll.mockResolvedValue(todos(0, 10))
  await act(() => result.current.search('江边'))
  vi.spyOn(SearchApi, 'searchByType').mockResolvedValue({ results: todos(9, 3), hasMore: false })
  await act(() => result.current.loadMoreByType('todo'))
  expect(result.current.results).toEqual(todos(0, 12))
  expect(result.current.pagination.todo).toEqual({ page: 2, hasMore: false, loading: false })
})
