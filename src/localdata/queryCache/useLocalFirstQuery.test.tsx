import { act, renderHook, waitFor } from '@testing-library/react'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { db } from '../db'
import { fetchAndCache, invalidateLocalFirst, writeLocalFirstAndNotify, type LocalFirstQuery } from './localFirst'
import { notifyRecordsChanged } from './markCacheStale'
import { readQueryCache, writeQueryCache } from './queryCacheStore'
import { recordsChanged } from './recordsChanged'
import { removeFromCache } from './removeFromCache'
import { useLocalFirstQuery } from './useLocalFirstQuery'

const MINUTE = 60_000

let isOnline = true
/** Functions that answer the requests, in the order in which they were sent. */
let answers: ((value: unknown) => void)[] = []
const fetcher = vi.fn(() => new Promise<unknown>((resolve) => answers.push(resolve)))
const query = (more: Partial<LocalFirstQuery<unknown>> = {}): LocalFirstQuery<unknown> => ({
  key: ['todos', 'list', { day: 1 }],
  fetcher,
  ...more,
})
const show = (first = query()) =>
  renderHook((props: LocalFirstQuery<unknown>) => useLocalFirstQuery(props), { initialProps: first })

let watchers: (() => void)[] = []
const switchLink = (online: boolean) =>
  act(() => {
    isOnline = online
    watchers.forEach((watcher) => watcher())
  })

beforeEach(async () => {
  isOnline = true
  answers = []
  watchers = []
  fetcher.mockClear()
  localStorage.setItem('userId', 'ann')
  vi.spyOn(networkStatusMonitor, 'canRequest').mockImplementation(() => isOnline)
  vi.spyOn(networkStatusMonitor, 'subscribe').mockImplementation((watcher) => {
    watchers.push(watcher as () => void)
    return () => undefined
  })
  // This also discards requests that the previous test has left without a response.
  await invalidateLocalFirst(['todos'])
})
afterEach(() => vi.useRealTimers())

test('data that hardly ever change are only requested again when the cached result is old', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  await writeQueryCache(query().key, ['cached'])
  const rarely = query({ policy: { ttlMs: 5 * MINUTE } })
  vi.setSystemTime(Date.now() + 4 * MINUTE)
  const fresh = show(rarely)
  expect(fresh.result.current).toMatchObject({ data: ['cached'], isInitialLoading: false, isStale: false })
  act(() => void window.dispatchEvent(new Event('focus')))
  expect(fetcher).not.toHaveBeenCalled()
  fresh.unmount()

  vi.setSystemTime(Date.now() + 2 * MINUTE)
  const old = show(rarely)
  await waitFor(() => expect(old.result.current).toMatchObject({ data: ['cached'], isRefreshing: true }))
  await act(async () => answers[0]!(['new']))
  expect(old.result.current).toMatchObject({ data: ['new'], source: 'network', isStale: false, isRefreshing: false })
})

test('a screen that refreshes as soon as it opens shows the cached copy before the response', async () => {
  await writeQueryCache(query().key, ['cached'])
  // Fill the memory cache with other entries. The result is then only in the database, as it is after a restart.
  for (let page = 0; page < 64; page++)
    await writeQueryCache(['diaries', 'list', { page }], page, { persistent: false })
  const { result } = show()
  act(() => void result.current.refresh())
  await waitFor(() => expect(result.current).toMatchObject({ data: ['cached'], isRefreshing: true }))
  await act(async () => answers[0]!(['new']))
  expect(result.current.data).toEqual(['new'])
})

test('a query is sent at each opening and each return, and the last result is shown meanwhile', async () => {
  await writeQueryCache(query().key, ['cached'])
  const { result } = show()
  await waitFor(() => expect(result.current).toMatchObject({ data: ['cached'], isRefreshing: true }))
  await act(async () => answers[0]!(['new']))
  act(() => void window.dispatchEvent(new Event('focus')))
  expect(fetcher).toHaveBeenCalledTimes(2)
  expect(result.current.data).toEqual(['new'])
})

test('a repeated request with the same response keeps the data object, so that nothing is rendered anew', async () => {
  const { result } = show()
  await waitFor(() => expect(fetcher).toHaveBeenCalledTimes(1))
  await act(async () => answers[0]!([{ id: 'a' }]))
  const { data, savedAt } = result.current
  await new Promise((resolve) => setTimeout(resolve, 5))
  act(() => void result.current.refresh())
  await act(async () => answers[1]!([{ id: 'a' }]))
  expect(result.current.savedAt).toBeGreaterThan(savedAt!)
  expect(result.current.data).toBe(data)
})

test('two screens with the same query share one request, and a forced refresh sends another one', async () => {
  const one = show()
  const two = show()
  await waitFor(() => expect(fetcher).toHaveBeenCalledTimes(1))
  await act(async () => answers[0]!('new'))
  expect([one.result.current.data, two.result.current.data]).toEqual(['new', 'new'])
  act(() => void one.result.current.refresh({ force: true }))
  expect(fetcher).toHaveBeenCalledTimes(2)
})

test('offline the fallback is shown, and the server is asked as soon as the connection is back', async () => {
  isOnline = false
  const { result } = show(query({ offlineFallback: () => ['local'] }))
  await waitFor(() => expect(result.current).toMatchObject({ data: ['local'], isStale: true, isInitialLoading: false }))
  const nothing = show(query({ key: ['todos', 'other'] }))
  await waitFor(() => expect(nothing.result.current).toMatchObject({ data: undefined, isInitialLoading: false }))
  expect(fetcher).not.toHaveBeenCalled()
  switchLink(true)
  expect(fetcher).toHaveBeenCalledTimes(2)
  await act(async () => answers.forEach((answer) => answer(['from the server'])))
  for (const shown of [result, nothing.result]) expect(shown.current.data).toEqual(['from the server'])
})

test.each([
  ['nothing', undefined],
  ['an empty list', []],
])(
  'offline a new record is shown after %s, even if another list is written to the cache at the same time',
  async (_, before) => {
    isOnline = false
    const { result } = show(query({ policy: { isWholeOffline: true }, offlineFallback: fetcher }))
    await waitFor(() => expect(fetcher).toHaveBeenCalledTimes(1))
    await act(async () => answers[0]!(before))
    notifyRecordsChanged('todos')
    await act(() => writeLocalFirstAndNotify(['todos', 'month'], []))
    await waitFor(() => {
      answers.forEach((answer) => answer(['written here']))
      expect(result.current.data).toEqual(['written here'])
    })
  },
)

test('a failed refresh keeps what is shown', async () => {
  await writeQueryCache(query().key, [])
  const { result } = show(query({ fetcher: () => Promise.reject(new Error('502')) }))
  await waitFor(() => expect(result.current.error?.message).toBe('502'))
  expect(result.current).toMatchObject({ data: [], isStale: true, isRefreshing: false, isInitialLoading: false })
})

test('a query that failed is sent again when the server works again', async () => {
  const get = vi.spyOn(networkStatusMonitor, 'get')
  const report = (state: string) => get.mockReturnValue({ state } as ReturnType<typeof networkStatusMonitor.get>)
  report('online')
  fetcher.mockRejectedValueOnce(new Error('408'))
  const { result } = show()
  await waitFor(() => expect(result.current.error?.message).toBe('408'))
  for (const state of ['degraded', 'online']) {
    report(state)
    switchLink(true)
  }
  await waitFor(() => expect(fetcher).toHaveBeenCalledTimes(2))
  await act(async () => answers[0]!(['there']))
  expect(result.current).toMatchObject({ data: ['there'], error: null })
  get.mockRestore()
})

test('a response that is older than a change is neither shown nor cached', async () => {
  const { result } = show()
  await waitFor(() => expect(fetcher).toHaveBeenCalledTimes(1))
  await act(() => invalidateLocalFirst([query().key, 'todos']))
  await waitFor(() => expect(fetcher).toHaveBeenCalledTimes(2))
  await act(async () => answers[0]!('before the change'))
  expect(result.current.data).toBeUndefined()
  await act(async () => answers[1]!('after the change'))
  expect(result.current.data).toBe('after the change')

  await act(() => writeLocalFirstAndNotify(query().key, 'edited here'))
  expect(result.current.data).toBe('edited here')
})

test('if other records change while a page is loading, it is loaded again', async () => {
  const { result } = show()
  await waitFor(() => expect(fetcher).toHaveBeenCalledTimes(1))
  recordsChanged('goals')
  await new Promise((resolve) => setTimeout(resolve, 150))
  await act(async () => answers[0]!('before the change'))
  expect(result.current).toMatchObject({ data: 'before the change', isRefreshing: false })
  await act(async () => answers[1]!('after the change'))
  expect(result.current.data).toBe('after the change')
})

test('a refresh after a change of other records is not lost if another result is edited meanwhile', async () => {
  const { result } = show()
  await waitFor(() => expect(fetcher).toHaveBeenCalledTimes(1))
  await act(async () => answers[0]!('before the change'))
  recordsChanged('goals')
  await waitFor(() => expect(fetcher).toHaveBeenCalledTimes(2))
  await act(() => writeLocalFirstAndNotify(['todos', 'other'], 'edited here'))
  await act(async () => answers[1]!('after the change'))
  expect(result.current.data).toBe('after the change')
})

test('the screen shows a saved edit as soon as the promise of the write resolves', async () => {
  await writeQueryCache(query().key, 'before')
  const { result } = show()
  await act(async () => undefined)
  // Don't use `act` here: it would wait for later updates, so the test would pass even if the edit appeared too late.
  const shown = await writeLocalFirstAndNotify(query().key, 'edited here').then(() => result.current)
  expect(shown.data).toBe('edited here')
})

test('a record that is deleted while its list is loading does not come back', async () => {
  const [both, left] = [[{ id: 'a' }, { id: 'b' }], [{ id: 'b' }]]
  await writeQueryCache(query().key, both)
  const { result } = show()
  await waitFor(() => expect(fetcher).toHaveBeenCalledTimes(1))
  await act(() => removeFromCache('todos', ['a']))
  await act(async () => answers[0]!(both))
  expect(result.current.data).toEqual(left)
  expect((await readQueryCache(query().key))?.payload).toEqual(left)
  await waitFor(() => expect(fetcher).toHaveBeenCalledTimes(2))
})

test('a query for another day starts without data, and ignores a late response for the day before', async () => {
  const { result, rerender } = show()
  await waitFor(() => expect(fetcher).toHaveBeenCalledTimes(1))
  rerender(query({ key: ['todos', 'list', { day: 2 }] }))
  await waitFor(() => expect(fetcher).toHaveBeenCalledTimes(2))
  await act(async () => answers[0]!('day 1'))
  expect(result.current.data).toBeUndefined()
  rerender(query({ enabled: false }))
  expect(result.current).toMatchObject({ data: undefined, isInitialLoading: false })
})

test('a response that arrives after another user has signed in is dropped', async () => {
  const asked = fetchAndCache(query())
  localStorage.setItem('userId', 'bob')
  answers[0]!('of ann')
  await expect(asked).rejects.toMatchObject({ name: 'AbortError' })
  expect(await db.queryCache.count()).toBe(0)
})
