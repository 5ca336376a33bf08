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

test('a failed search shows the cached results or an error; offline, it shows no error', async () => {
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
  // When the connection is back, the search runs again.
  searchAll.mockResolvedValue(todos(5, 1))
  act(() => networkStatusMonitor.holdOffline(false))
  await waitFor(() => expect(result.current.results).toEqual(todos(5, 1)))
})

test('a record created after the first page was loaded does not lead to duplicate results', async () => {
  const { result } = renderHook(() => useSearchAll())
  searchAll.mockResolvedValue(todos(0, 10))
  await act(() => result.current.search('江边'))
  vi.spyOn(SearchApi, 'searchByType').mockResolvedValue({ results: todos(9, 3), hasMore: false })
  await act(() => result.current.loadMoreByType('todo'))
  expect(result.current.results).toEqual(todos(0, 12))
  expect(result.current.pagination.todo).toEqual({ page: 2, hasMore: false, loading: false })
})
