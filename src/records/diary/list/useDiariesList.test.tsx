import { renderHook } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { clearAllData } from '@/localdata/db'
import { invalidateQueryCacheNamespace } from '@/localdata/queryCache/queryCacheStore'
import { DiariesApi, type DiaryEntry } from '@/services/DiariesApi'
import { useDiariesList } from './useDiariesList'

const diary = (id: string) => ({ id, content: id, date: '2026-03-05', tags: [] }) as unknown as DiaryEntry

test('every visit asks for what other devices have written; pages that were loaded stay', async () => {
  await clearAllData()
  await invalidateQueryCacheNamespace('diaries')
  const server = [diary('海'), diary('山')]
  const getPage = vi.spyOn(DiariesApi, 'getPage').mockImplementation(async (page, limit) => {
    const data = page === 1 ? server.slice(0, -1) : server.slice(-1)
    return { data: [...data], total: server.length, page, limit, hasMore: page === 1 }
  })
  const { result, rerender } = renderHook((isActive) => useDiariesList(isActive), {
    initialProps: true,
    wrapper: ({ children }) => (
      <AuthContext value={{ isAuthenticated: true } as AuthContextValue}>{children}</AuthContext>
    ),
  })
  const shown = () => result.current.diaries.map(({ id }) => id).join()
  await vi.waitFor(() => expect(shown()).toBe('海'))
  expect(getPage).toHaveBeenCalledTimes(1)
  result.current.loadMore()
  await vi.waitFor(() => expect(shown()).toBe('海,山'))

  rerender(false)
  server.unshift(diary('江'))
  vi.setSystemTime(Date.now() + 60_000)
  rerender(true)
  await vi.waitFor(() => expect(shown()).toBe('江,海,山'))
})
