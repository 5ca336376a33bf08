import { renderHook } from '@testing-library/react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { apiClient } from '@/core/http/apiClient'
import { networkService } from '@/core/link/networkService'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { signInTo } from '@/core/session/testSession'
import { clearAllData } from '@/localdata/db'
import { diaryRepository } from '@/localdata/repositories/diaryRepository'
import { deletePicture } from '@/media/viewer/pictureActions'
import { DiariesApi } from '@/services/DiariesApi'
import { TagsApi } from '@/services/TagsApi'
import { SyncEngine } from '@/sync/SyncEngine'
import { createTestServer } from '../../../../server/testServer'
import { showWrittenDiary } from '../list/diaryCaches'
import { useDiaryDetail } from './useDiaryDetail'

const open = (id: string) =>
  renderHook(() => useDiaryDetail(id), {
    wrapper: ({ children }) => (
      <AuthContext value={{ isAuthenticated: true } as AuthContextValue}>{children}</AuthContext>
    ),
  })

afterEach(() => vi.restoreAllMocks())

test('tags that the user chooses while the assistant is suggesting some are kept', async () => {
  await clearAllData()
  await signInTo(createTestServer())
  const { id } = await DiariesApi.create({ content: '江边散步', date: '2026-03-05' })
  const suggest = vi.spyOn(TagsApi, 'suggest').mockImplementation(async <T,>() => {
    await DiariesApi.update(id, { tags: ['周末'] })
    return { suggested: ['散步'] } as T
  })
  const update = vi.spyOn(DiariesApi, 'update')
  const { result } = open(id)
  await vi.waitFor(() => expect(suggest).toHaveBeenCalled())
  await vi.waitFor(() => expect(result.current.isGeneratingTags).toBe(false))
  expect(update.mock.calls.map(([, { tags }]) => tags)).toEqual([['周末']])
})

test('opening a diary again shows what another device has added meanwhile', async () => {
  await signInTo(createTestServer())
  vi.spyOn(TagsApi, 'suggest').mockResolvedValue({})
  const { id } = await DiariesApi.create({ content: '江边散步', date: '2026-03-05' })
  const first = open(id)
  // Waits until the request is over. Otherwise the next visit would use its response, instead of sending a new request.
  await vi.waitFor(() => expect(first.result.current.query).toMatchObject({ source: 'network', isRefreshing: false }))
  first.unmount()
  await apiClient.put(`/diaries/${id}`, { content: '江边散步，遇到老友' })
  const { result } = open(id)
  await vi.waitFor(() => expect(result.current.query.data?.content).toBe('江边散步，遇到老友'))
})

test('a photo that is deleted in the image viewer disappears from the open diary', async () => {
  await signInTo(createTestServer())
  vi.spyOn(TagsApi, 'suggest').mockResolvedValue({})
  const form = new FormData()
  form.append('file', new File(['sea'], 'sea.png', { type: 'image/png' }))
  const { id: photoId } = await apiClient.post<{ id: string }>('/upload/image', form)
  const { id } = await DiariesApi.create({ content: '江边散步', date: '2026-03-05', imageIds: [photoId] })
  const { result } = open(id)
  await vi.waitFor(() => expect(result.current.query.data?.images).toHaveLength(1))
  await deletePicture(photoId, false)
  await vi.waitFor(() => expect(result.current.query.data?.images).toEqual([]))
})

test('the page of a diary that was created offline shows a later offline change', async () => {
  await signInTo(createTestServer())
  vi.spyOn(TagsApi, 'suggest').mockResolvedValue({})
  const created = await DiariesApi.create({ content: '江边散步', date: '2026-03-05' }, { isLocal: true })
  await SyncEngine.sync()
  const id = (await diaryRepository.getServerId(created.id))!
  const { result } = open(id)
  await vi.waitFor(() => expect(result.current.query).toMatchObject({ source: 'network', isRefreshing: false }))
  vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  await showWrittenDiary(await DiariesApi.update(id, { content: '江边散步，起风了' }))
  await vi.waitFor(() => expect(result.current.query.data?.content).toBe('江边散步，起风了'))
})
