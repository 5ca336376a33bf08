import { act, renderHook } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { clearAllData } from '@/localdata/db'
import { invalidateQueryCacheNamespace } from '@/localdata/queryCache/queryCacheStore'
import { DiariesApi, type DiaryEntry } from '@/services/DiariesApi'
import { forgetFurtherDiaries, removeDeletedDiary } from './diaryCaches'
import { useDiariesList } from './useDiariesList'

const diary = (id: string) => ({ id, content: id, date: '2026-03-05', tags: [] }) as unknown as DiaryEntry

/** What the server has, a letter for each diary; it gives them in pages of two. */
let server = ''

beforeEach(async () => {
  await clearAllData()
  await invalidateQueryCacheNamespace('diaries')
  forgetFurtherDiaries()
  vi.spyOn(DiariesApi, 'getPage').mockImplementation(async (page, limit) => {
    const data = Array.from(server.slice(2 * page - 2, 2 * page), diary)
    return { data, total: server.length, page, limit, hasMore: server.length > 2 * page }
  })
})
afterEach(() => vi.restoreAllMocks())

async function open() {
  const { result, rerender } = renderHook((isActive) => useDiariesList(isActive), {
    initialProps: true,
    wrapper: ({ children }) => (
      <AuthContext value={{ isAuthenticated: true } as AuthContextValue}>{children}</AuthContext>
    ),
  })
  const expectShown = (ids: string) =>
    vi.waitFor(() => expect(result.current.diaries.map(({ id }) => id).join('')).toBe(ids))
  await expectShown(server.slice(0, 2))
  return {
    expectShown,
    loadMore: () => act(async () => result.current.loadMore()),
    comeBack() {
      rerender(false)
      vi.setSystemTime(Date.now() + 60_000)
      rerender(true)
    },
  }
}

test('every visit shows what other devices have written, and loses none of those loaded before', async () => {
  server = 'abcde'
  const list = await open()
  expect(DiariesApi.getPage).toHaveBeenCalledTimes(1)
  await list.loadMore()
  await list.expectShown('abcd')
  server = 'acde'
  list.comeBack()
  await list.expectShown('acd')
  server = 'nacde'
  list.comeBack()
  await list.expectShown('nacd')
})

test('after a deletion the next page passes over no diary', async () => {
  server = 'abcdef'
  const list = await open()
  server = 'bcdef'
  await act(() => removeDeletedDiary('a'))
  await list.expectShown('b')
  await list.loadMore()
  await list.expectShown('bcde')
})
