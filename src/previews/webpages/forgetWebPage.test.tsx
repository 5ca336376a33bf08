import { renderHook, waitFor } from '@testing-library/react'
import { clearAllData } from '@/localdata/db'
import { readQueryCache, writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { WebPageApi, type WebPage } from '@/services/WebPageApi'
import { forgetWebPage } from './forgetWebPage'
import { useWebPage } from './useWebPage'

const page = (token: string, deleted = false) => ({ token, title: token, html: '<p>海</p>', deleted }) as WebPage

test('a deleted page is shown as deleted wherever it is open, and the copies of other pages are kept', async () => {
  await clearAllData()
  localStorage.setItem('userId', 'u')
  const ask = vi.spyOn(WebPageApi, 'getByToken').mockImplementation((token) => Promise.resolve(page(token)))
  const list = ['webpage', 'list', { userId: 'u' }] as const
  await writeQueryCache(list, [page('gone'), page('kept')])
  const gone = renderHook(() => useWebPage('gone'))
  const kept = renderHook(() => useWebPage('kept'))
  await waitFor(() => expect([gone, kept].map(({ result }) => result.current.page?.title)).toEqual(['gone', 'kept']))

  ask.mockClear().mockImplementation((token) => Promise.resolve(page(token, true)))
  await forgetWebPage('gone')
  await waitFor(() => expect(gone.result.current.error).toBe('该网页已删除，可在回收站中恢复'))
  expect(ask.mock.calls).toEqual([['gone']])
  expect((await readQueryCache<WebPage[]>(list))?.payload).toHaveLength(1)
})
