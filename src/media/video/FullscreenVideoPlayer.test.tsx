import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { apiClient } from '@/core/http/apiClient'
import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { runBackInterceptors } from '@/core/navigation/BackInterceptorStack'
import { signInTo } from '@/core/session/testSession'
import { createTestServer } from '../../../server/testServer'
import { mockMediaPlayback } from '../testPlayback'
import { FullscreenVideoPlayer, type FullscreenVideoPlayerProps } from './FullscreenVideoPlayer'

let server: ReturnType<typeof createTestServer>
let fileId: string
let userId: string
const onClose = vi.fn()

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  vi.restoreAllMocks()
  onClose.mockReset()
  mockMediaPlayback()
  server = createTestServer()
  userId = (await signInTo(server)).id
  const body = new FormData()
  body.append('file', new File(['…'], '日出.mp4', { type: 'video/mp4' }))
  fileId = (await apiClient.post<{ id: string }>('/upload/video', body)).id
})

const open = (props: Partial<FullscreenVideoPlayerProps> = {}) =>
  render(<FullscreenVideoPlayer src="blob:sunrise" fileId={fileId} filename="日出.mp4" onClose={onClose} {...props} />)
const film = () => screen.getByLabelText<HTMLVideoElement>('日出.mp4', { selector: 'video' })
const press = async (name: string) => fireEvent.click(await screen.findByRole('button', { name }))

test('missing captions can be extracted, and then appear by themselves', async () => {
  open()
  await press('AI 与字幕')
  await press('显示画面字幕')
  await press('提取字幕')
  await press('收起字幕')
  const written = () => server.records<{ segments: { text: string }[] }>('videoSubtitles', userId)[0]
  await waitFor(() => expect(written()).toBeDefined())
  await screen.findByText(written()!.segments[0]!.text)
})

test('the video plays faster while a finger is held on it, and the click that follows is ignored', () => {
  vi.useFakeTimers()
  open()
  act(() => void film().play())
  const at = { touches: [{ clientX: 100, clientY: 100 }] }
  fireEvent.touchStart(film(), at)
  act(() => void vi.advanceTimersByTime(400))
  expect([film().playbackRate, screen.queryByText('2× 倍速播放中') !== null]).toEqual([2, true])
  fireEvent.touchEnd(film(), { touches: [], changedTouches: at.touches })
  fireEvent.click(film())
  expect([film().playbackRate, film().paused]).toEqual([1, false])
  expect(screen.getByRole('button', { name: '更多' })).toBeTruthy()
  vi.useRealTimers()
})

test.each([
  [100, 0],
  [130, 1],
])('pulled down by %i px the player closes %i times', (distance, times) => {
  open()
  const touch = (y: number) => [{ clientX: 100, clientY: y }]
  fireEvent.touchStart(film(), { touches: touch(100) })
  fireEvent.touchMove(film(), { touches: touch(100 + distance) })
  fireEvent.touchEnd(film(), { touches: [], changedTouches: touch(100 + distance) })
  expect(onClose).toHaveBeenCalledTimes(times)
})

test('the back action closes an open panel first, then the player', async () => {
  open()
  await press('更多')
  act(() => void runBackInterceptors())
  expect(onClose).not.toHaveBeenCalled()
  await waitFor(() => expect(screen.queryByText('视频详情')).toBeNull())
  act(() => void runBackInterceptors())
  expect(onClose).toHaveBeenCalledOnce()
})

test('the full-screen player closes when the user leaves the page on which it was opened', () => {
  const page = (active: boolean) => (
    <PageActivityProvider active={active}>
      <FullscreenVideoPlayer src="blob:sunrise" onClose={onClose} />
    </PageActivityProvider>
  )
  const { rerender } = render(page(true))
  expect(onClose).not.toHaveBeenCalled()
  rerender(page(false))
  expect(onClose).toHaveBeenCalledOnce()
})

test('a private video cannot be shared or played as audio, and is downloaded only after a confirmation', async () => {
  open({ privacyDisabled: true, onAddToVault: async () => true })
  expect(screen.queryByRole('button', { name: '分享视频' })).toBeNull()
  expect(screen.getByRole<HTMLButtonElement>('button', { name: /用音频播放/ }).disabled).toBe(true)
  await press('更多')
  expect(screen.queryByRole('button', { name: '加入隐私空间' })).toBeNull()
  await press('下载视频')
  await screen.findByText('下载到本地？')
})

test('when extracting the audio fails, the video keeps playing', async () => {
  const said = vi.spyOn(toast, 'error')
  server.fail({ path: '/upload/video/extract-audio', status: 500, message: 'Internal Server Error' })
  open()
  act(() => void film().play())
  await press('用音频播放（可锁屏听）')
  await waitFor(() => expect(said).toHaveBeenCalledWith('音频提取失败，请稍后重试'))
  expect([onClose.mock.calls.length, film().paused]).toEqual([0, false])
})

test('a newly signed URL does not restart the video; it is used when the old one fails', async () => {
  const props = { fileId, filename: '日出.mp4', onClose }
  const { rerender } = render(<FullscreenVideoPlayer src="blob:old" {...props} />)
  const before = film()
  rerender(<FullscreenVideoPlayer src="blob:new" {...props} />)
  expect([film() === before, film().src]).toEqual([true, 'blob:old'])
  Object.assign(film(), { currentTime: 42 })
  fireEvent.timeUpdate(film())
  fireEvent.error(film())
  expect(film().src).toBe('blob:new')
  Object.defineProperty(film(), 'duration', { value: 60 })
  fireEvent.loadedMetadata(film())
  expect(film().currentTime).toBe(42)
  fireEvent.error(film())
  expect(screen.getByRole('status').textContent).toBe('视频播放失败')
  fireEvent.click(screen.getByRole('button', { name: '重试' }))
  Object.defineProperty(film(), 'duration', { value: 60 })
  fireEvent.loadedMetadata(film())
  expect(film().currentTime).toBe(42)
})

test('offline and without a cached copy, a message says so once', async () => {
  const said = vi.spyOn(toast, 'error')
  vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  const props = { src: 'https://media.example/far.mp4', fileId: undefined }
  const { rerender } = open(props)
  await screen.findByLabelText('日出.mp4', { selector: 'video' })
  rerender(<FullscreenVideoPlayer {...props} filename="日出.mp4" onClose={onClose} muted />)
  expect(said.mock.calls).toEqual([['该视频还没有离线缓存，联网播放一次后即可离线观看']])
})
