import { act, renderHook, waitFor } from '@testing-library/react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { fetchAndCache, invalidateLocalFirst, type LocalFirstQuery } from './localFirst'
import { readQueryCache } from './queryCacheStore'
import { recordsChanged, refreshThisTab, subscribeAnyChange } from './recordsChanged'
import { useLocalFirstQuery } from './useLocalFirstQuery'

let atServer = 0
const ask = vi.fn(async () => atServer)
const query: LocalFirstQuery<number> = { key: ['todos', 'count'], fetcher: ask }
const show = () => renderHook(() => useLocalFirstQuery(query)).result
const shownAs = (data: number) => (result: { current: { data?: number } }) =>
  waitFor(() => expect(result.current.data).toBe(data))

beforeEach(async () => {
  localStorage.setItem('userId', 'ann')
  await invalidateLocalFirst(['todos'])
  atServer = 1
  ask.mockClear()
})
afterEach(() => vi.restoreAllMocks())

test('ten changes in a row cause one refresh of the open screens and one notification', async () => {
  const heard = vi.fn()
  const stop = subscribeAnyChange(heard)
  const [one, other] = [show(), show()]
  await shownAs(1)(one)
  await shownAs(1)(other)
  ask.mockClear()
  atServer = 2
  for (let at = 0; at < 10; at++) recordsChanged('todos')
  await shownAs(2)(one)
  await shownAs(2)(other)
  expect([ask.mock.calls.length, heard.mock.calls.length]).toEqual([1, 1])
  stop()
})

test('after a change of diaries, visible results of other namespaces are requested again, too', async () => {
  const result = show()
  await shownAs(1)(result)
  atServer = 2
  recordsChanged('diaries')
  await shownAs(2)(result)
})

test('after a change a cached copy is shown as stale and refreshed, although it is recent', async () => {
  await fetchAndCache(query)
  atServer = 2
  recordsChanged('todos')
  const result = show()
  expect(result.current).toMatchObject({ data: 1, isStale: true })
  await shownAs(2)(result)
  // Wait until the change is reported, or the next test would receive it.
  await new Promise((resolve) => setTimeout(resolve, 150))
})

test('a request that fails after a change of other records is repeated, too', async () => {
  const result = show()
  await shownAs(1)(result)
  vi.useFakeTimers()
  atServer = 2
  ask.mockRejectedValueOnce(new TypeError('Failed to fetch'))
  recordsChanged('goals')
  await act(() => vi.advanceTimersByTimeAsync(1_000))
  expect(result.current.data).toBe(1)
  await act(() => vi.advanceTimersByTimeAsync(2_000))
  expect(result.current.data).toBe(2)
  vi.useRealTimers()
})

test('a request that fails after a change is repeated with growing delays, because the copy lacks the change', async () => {
  await fetchAndCache(query)
  atServer = 2
  vi.useFakeTimers()
  const failure = new TypeError('Failed to fetch')
  ask.mockRejectedValueOnce(failure).mockRejectedValueOnce(failure)
  recordsChanged('todos')
  const result = show()
  await act(() => vi.advanceTimersByTimeAsync(1_000))
  expect(result.current).toMatchObject({ data: 1, error: failure })
  await act(() => vi.advanceTimersByTimeAsync(10_000))
  expect(result.current).toMatchObject({ data: 2, error: null })

  ask.mockClear()
  ask.mockRejectedValue(failure)
  recordsChanged('todos')
  await act(() => vi.advanceTimersByTimeAsync(3_600_000))
  expect(ask).toHaveBeenCalledTimes(17)
  ask.mockImplementation(async () => atServer)
  vi.useRealTimers()
})

test('a hidden tab refreshes what another tab has changed when it becomes visible again', async () => {
  const result = show()
  await shownAs(1)(result)
  atServer = 2
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  const [key, oldValue] = ['records-changed:ann', localStorage.getItem('records-changed:ann')]
  const newValue = JSON.stringify({ todos: Date.now() + 1 })
  window.dispatchEvent(new StorageEvent('storage', { key, oldValue, newValue }))
  await new Promise((resolve) => setTimeout(resolve, 150))
  expect(ask).toHaveBeenCalledTimes(1)
  hidden.mockRestore()
  document.dispatchEvent(new Event('visibilitychange'))
  await shownAs(2)(result)
})

test('a refresh of this tab does not show the response to an earlier request', async () => {
  const result = show()
  await shownAs(1)(result)
  let answer: (value: number) => void = () => undefined
  ask.mockImplementationOnce(() => new Promise((resolve) => (answer = resolve)))
  void result.current.refresh()
  await waitFor(() => expect(ask).toHaveBeenCalledTimes(2))
  atServer = 2
  refreshThisTab('todos')
  await new Promise((resolve) => setTimeout(resolve, 150))
  await act(async () => answer(1))
  await shownAs(2)(result)
})

test('the response to a request from before a change is not cached', async () => {
  let answer: (value: number) => void = () => undefined
  const late = fetchAndCache({ ...query, fetcher: () => new Promise<number>((resolve) => (answer = resolve)) })
  recordsChanged('todos')
  answer(1)
  await late
  expect(await readQueryCache(query.key)).toBeNull()
})

test.each([
  ['is asked for its own records if they are complete', true, 2],
  ['keeps the cached copy if its own records are not complete', false, 1],
])('after an offline change the device %s', async (_, isWholeOffline, shown) => {
  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  let here = 1
  const { result } = renderHook(() =>
    useLocalFirstQuery({ ...query, policy: { isWholeOffline }, offlineFallback: () => here }),
  )
  await shownAs(1)(result)
  here = 2
  const told = new Promise((resolve) => void subscribeAnyChange(resolve))
  act(() => recordsChanged('todos'))
  await act(() => told)
  await shownAs(shown)(result)
  expect(ask).not.toHaveBeenCalled()
})

test('a query whose records change during the request is sent again, even if no screen shows it any more', async () => {
  const answer = fetchAndCache(query)
  recordsChanged('todos')
  atServer = 2
  await answer
  await waitFor(async () => expect((await readQueryCache(query.key))?.payload).toBe(2))
})
