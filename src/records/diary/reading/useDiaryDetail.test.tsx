import { renderHook } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { signInTo } from '@/core/session/testSession'
import { clearAllData } from '@/localdata/db'
import { DiariesApi } from '@/services/DiariesApi'
import { TagsApi } from '@/services/TagsApi'
import { createTestServer } from '../../../../server/testServer'
import { useDiaryDetail } from './useDiaryDetail'

test('tags that were chosen while the assistant thought about some are kept', async () => {
  await clearAllData()
  await signInTo(createTestServer())
  const { id } = await DiariesApi.create({ content: '江边散步', date: '2026-03-05' })
  const suggest = vi.spyOn(TagsApi, 'suggest').mockImplementation(async <T,>() => {
    await DiariesApi.update(id, { tags: ['周末'] })
    return { suggested: ['散步'] } as T
  })
  const update = vi.spyOn(DiariesApi, 'update')
  const { result } = renderHook(() => useDiaryDetail(id), {
    wrapper: ({ children }) => (
      <AuthContext value={{ isAuthenticated: true } as AuthContextValue}>{children}</AuthContext>
    ),
  })
  await vi.waitFor(() => expect(suggest).toHaveBeenCalled())
  await vi.waitFor(() => expect(result.current.isGeneratingTags).toBe(false))
  expect(update.mock.calls.map(([, { tags }]) => tags)).toEqual([['周末']])
})
