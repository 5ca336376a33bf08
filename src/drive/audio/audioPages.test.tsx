import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { registerPrivateTracks } from '@/media/audio/privateAudio'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { mockMediaPlayback } from '@/media/testPlayback'
import { getLatestCachedDriveList } from '@/services/driveCache'
import { createTestServer } from '../../../server/testServer'
import { AudioFilesPage } from './AudioFilesPage'
import { AudioPlayerPage } from './AudioPlayerPage'

vi.mock('@/auth/useAuth', () => ({ useAuth: () => ({ isAuthenticated: true }) }))

let server: ReturnType<typeof createTestServer>
let ids: Record<'a' | 'b', string>
/** The URLs whose playback was started, in order. */
let started: string[]

const player = () => useAudioPlayerStore.getState()
const openPlayer = (query: string) => {
  window.history.replaceState(null, '', `/audio-player?${query}`)
  return render(<AudioPlayerPage />)
}
const upload = async (name: string, purpose = '') => {
  const body = new FormData()
  body.append('file', new File(['…'], name, { type: 'audio/mpeg' }))
  body.append('purpose', purpose)
  return (await apiClient.post<{ id: string }>('/upload/audio', body)).id
}
const startedIds = () => started.map((url) => Object.values(ids).find((id) => url.includes(id)))

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  server = createTestServer()
  await signInTo(server)
  ids = { a: await upload('甲.mp3'), b: await upload('乙.mp3') }
  started = mockMediaPlayback()
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null)
  return () => act(() => player().stop())
})

// This test must run first: otherwise the list that another test has cached would be shown instead of the error.
test('a list that failed to load can be retried; deleting the playing file stops it', async () => {
  const lift = server.fail({ path: '/upload/audios', status: 500 })
  render(<AudioFilesPage />)
  await screen.findByRole('button', { name: '重试' })
  expect(screen.queryByText('暂无音频文件')).toBeNull()
  lift()
  fireEvent.click(screen.getByRole('button', { name: '重试' }))
  await screen.findByText('共 2 个音频')
  fireEvent.click(screen.getAllByRole('button', { name: '播放' })[0]!)
  await waitFor(() => expect(player().isPlaying).toBe(true))
  fireEvent.click(screen.getAllByRole('button', { name: '删除' })[0]!)
  fireEvent.click(screen.getAllByRole('button', { name: '删除' }).at(-1)!)
  await screen.findByText('共 1 个音频')
  await waitFor(() => expect(player().current).toBeNull())
  expect(await getLatestCachedDriveList('audios')).toMatchObject({ audios: [{ id: ids.a }] })
})

test('when the page opens for another track, it plays that one and not the paused one', async () => {
  const { unmount } = openPlayer(`fileId=${ids.a}`)
  await screen.findByRole('heading', { name: '甲.mp3' })
  expect([player().isPlaying, started]).toEqual([false, []])
  unmount()
  openPlayer(`fileId=${ids.b}&autoPlay=1`)
  await screen.findByRole('heading', { name: '乙.mp3' })
  expect([player().isPlaying, startedIds(), player().playlist.length]).toEqual([true, [ids.b], 2])
})

test('when the page opens for the playing track, it only adds the playlist', async () => {
  const track = { id: ids.a, url: 'blob:a', filename: '甲.mp3' }
  act(() => player().loadSource(track, [track], 0, true))
  openPlayer(`fileId=${ids.a}&autoPlay=1`)
  screen.getByRole('heading', { name: '甲.mp3' })
  await waitFor(() => expect(player().playlist.length).toBe(2))
  expect([player().isPlaying, started, player().current?.url]).toEqual([true, ['blob:a'], 'blob:a'])
})

test('the playlist of a song contains no voice recordings for the assistant', async () => {
  await upload('audio.webm', 'recording')
  openPlayer(`fileId=${ids.a}`)
  await screen.findByRole('heading', { name: '甲.mp3' })
  expect(player().playlist.map(({ filename }) => filename)).toEqual(['乙.mp3', '甲.mp3'])
})

test('a deleted track is reported as deleted', async () => {
  openPlayer('fileId=nobody')
  await screen.findByText('音频不存在或已删除')
})

test('if the private space is locked, the page of a private track says so', async () => {
  const reason = '隐私空间未解锁或已过期，请重新解锁'
  registerPrivateTracks(() => Promise.reject(new Error(reason)))
  openPlayer('fileId=letter&vault=1')
  await screen.findByText(reason)
})
