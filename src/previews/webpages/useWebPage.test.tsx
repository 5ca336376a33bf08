import { renderHook, waitFor } from '@testing-library/react'
import { ApiError } from '@/core/http/ApiError'
import { clearAllData } from '@/localdata/db'
import { readQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { WebPageApi, type WebPage } from '@/services/WebPageApi'
import { useWebPage, webPageKey } from './useWebPage'

test.each([
  [404, '网页不存在或无权访问', false],
  [403, '网页不存在或无权访问', false],
  [503, '网页加载失败，请稍后重试', true],
])('a page to which the server responds with %i shows the reason', async (status, error, isUnread) => {
  vi.spyOn(WebPageApi, 'getByToken').mockRejectedValue(new ApiError('…', status))
  const { result } = renderHook(() => useWebPage(`page-${status}`))
  await waitFor(() => expect(result.current).toMatchObject({ error, isUnread }))
})

test('a page that was hidden meanwhile disappears, also from the cache, even if the server fails afterwards', async () => {
  await clearAllData()
  localStorage.setItem('userId', 'u')
  const ask = vi.spyOn(WebPageApi, 'getByToken')
  const open = () =>
    renderHook(({ reloadKey }) => useWebPage('hidden', { reloadKey }), { initialProps: { reloadKey: 0 } })
  ask.mockResolvedValue({ token: 'hidden', html: '<p>海</p>' } as WebPage)
  const before = open()
  await waitFor(() => expect(before.result.current).toMatchObject({ html: '<p>海</p>', isUnconfirmed: false }))
  before.unmount()

  ask.mockRejectedValue(new ApiError('网页不存在', 404))
  const { result, rerender } = open()
  expect(result.current.isUnconfirmed).toBe(true)
  await waitFor(() => expect(result.current).toMatchObject({ error: '网页不存在或无权访问', page: null }))
  expect((await readQueryCache<{ page: unknown }>(webPageKey('hidden')))?.payload.page).toBeNull()
  ask.mockClear().mockRejectedValue(new ApiError('…', 503))
  rerender({ reloadKey: 1 })
  await waitFor(() => expect(ask).toHaveBeenCalled())
  expect(result.current).toMatchObject({ html: '', page: null })
})

test('over a slow connection the cached copy of a page is shown after a moment', async () => {
  const ask = vi.spyOn(WebPageApi, 'getByToken').mockResolvedValue({ token: 'slow', html: '<p>海</p>' } as WebPage)
  const before = renderHook(() => useWebPage('slow'))
  await waitFor(() => expect(before.result.current.html).toBe('<p>海</p>'))
  before.unmount()
  ask.mockReturnValue(new Promise(() => {}))
  const { result } = renderHook(() => useWebPage('slow'))
  expect(result.current.isUnconfirmed).toBe(true)
  await waitFor(() => expect(result.current).toMatchObject({ html: '<p>海</p>', isUnconfirmed: false }))
})
