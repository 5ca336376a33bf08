/*
 * Drives the picker through its rendered interface, first as in a browser and then as in the phone
 * app, where fakes replace the native plugins. Phone tests put file contents into `onPhone`, which
 * the stubbed `fetch` serves by path, and let the fake encoder decide how a compression ends. The
 * fakes must be in place before `open` in gallery mode, because the picker then starts by itself.
 * Results are read from the arguments of `onConfirm`, which comes some time after `onClose`.
 */
import { Capacitor } from '@capacitor/core'
import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { probeVideoUrl } from '@/core/upload/media/probeVideo'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { ImagePicker } from './ImagePicker'
import type { PickedImage } from './PickedImage'

// Vitest moves this call above the imports, so the picker gets the mock too. `probeVideoUrl`
// returns undefined until a test gives it a result.
vi.mock('@/core/upload/media/probeVideo')

const jpeg = '\xff\xd8 \xff\xd9'
/**
 * Appended to `jpeg`, this makes the motion photo from which the picker has to extract a separate
 * video.
 */
const film = `\0\0\0\x18ftypmp42${'v'.repeat(2000)}`
/**
 * With `latin1` each character becomes exactly one byte; in UTF-8, `\xff` would become two. The
 * fixed `lastModified` is what the time of a photo is later compared with.
 */
const photo = (name: string, text = jpeg) =>
  new File([Buffer.from(text, 'latin1')], name, { type: 'image/jpeg', lastModified: 1_772_700_000_000 })

/**
 * `confirmed` reads the first call of `onConfirm` only when it is called itself, so a test must
 * wait for that call first.
 */
function open(props: Partial<Parameters<typeof ImagePicker>[0]>) {
  const onConfirm = vi.fn<(images: PickedImage[]) => void>()
  const onClose = vi.fn()
  render(<ImagePicker open onClose={onClose} onConfirm={onConfirm} {...props} />)
  return { onClose, onConfirm, confirmed: () => onConfirm.mock.calls[0]![0] }
}

beforeEach(() => {
  appLogger.enableConsoleLog = false
})

test('of 25 files chosen in a browser the first 20 are taken, in order, and a motion photo comes with its video', async () => {
  const tell = vi.spyOn(earlyToast, 'error')
  // Only the file at index 3 contains a film, so exactly one video may come out.
  const files = Array.from({ length: 25 }, (_, at) => photo(`${at}.jpg`, at === 3 ? jpeg + film : jpeg))
  const { onConfirm, confirmed } = open({ maxSelect: 20 })
  fireEvent.change(screen.getByLabelText('选择图片'), { target: { files } })
  await waitFor(() => expect(onConfirm).toHaveBeenCalled())
  expect(confirmed().map(({ file }) => file)).toEqual(files.slice(0, 20))
  // Photos without a video contribute an empty list and vanish from the result. The one name left
  // also shows that the video is named after its photo, `3.jpg`.
  expect(confirmed().flatMap(({ videoFile }) => videoFile?.name ?? [])).toEqual(['3.mp4'])
  // The test photo contains no time of its own, so the file's `lastModified` is used.
  expect(confirmed()[0]!.exif.shotAt).toEqual(new Date(1_772_700_000_000))
  expect(tell.mock.calls).toEqual([['一次最多添加 20 个文件，多余的已忽略']])
})

describe('in the phone app', () => {
  // `cancel` must return a promise, because the code that gives up on the encoder attaches a
  // `catch` to it. The same holds for `addListener`, which gets its promise before each test.
  const encoder = { compressVideo: vi.fn(), cancel: vi.fn(async () => ({ cancelled: true })), addListener: vi.fn() }
  const onPhone: Record<string, string> = {}

  beforeEach(() => {
    vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
    // Paths stay unchanged, so that they can serve as keys of `onPhone`.
    vi.spyOn(Capacitor, 'convertFileSrc').mockImplementation((path) => path)
    vi.stubGlobal('fetch', async (path: string) => new Response(onPhone[path], { status: onPhone[path] ? 200 : 404 }))
    encoder.addListener.mockResolvedValue({ remove: vi.fn() })
    Object.assign(nativePlugins, { videoCompressor: encoder })
  })
  afterEach(() => vi.restoreAllMocks())

  test('the menu opens the camera, and cancelling it changes nothing', async () => {
    // The word "cancelled" in the message is what keeps this rejection out of the error log.
    const getPhoto = vi.fn().mockRejectedValueOnce(new Error('User cancelled photos app'))
    const requestPermissions = vi.fn(async () => ({ camera: 'granted' }))
    Object.assign(nativePlugins, {
      camera: { getPhoto, requestPermissions, checkPermissions: async () => ({ camera: 'prompt' }) },
    })
    const { onClose, onConfirm, confirmed } = open({})
    const log = vi.spyOn(appLogger, 'error')
    fireEvent.click(screen.getByText('拍照'))
    await waitFor(() => expect(getPhoto).toHaveBeenCalledTimes(1))
    // The picker closes before the camera opens, so `onClose` has been called once even though the
    // user cancelled. Nothing is confirmed and no error is logged.
    expect([onClose.mock.calls.length, onConfirm.mock.calls, log.mock.calls]).toEqual([1, [], []])

    getPhoto.mockResolvedValueOnce({ dataUrl: `data:image/jpeg;base64,${btoa('sea')}` })
    fireEvent.click(screen.getByText('拍照'))
    await waitFor(() => expect(onConfirm).toHaveBeenCalled())
    expect(await confirmed()[0]!.file.text()).toBe('sea')
    // This is the third request, after the cancelled and the successful photo. The refusal must
    // end the attempt before the camera opens, so `getPhoto` stays at two calls.
    requestPermissions.mockResolvedValueOnce({ camera: 'denied' })
    fireEvent.click(screen.getByText('拍照'))
    await waitFor(() => expect(requestPermissions).toHaveBeenCalledTimes(3))
    expect(getPhoto).toHaveBeenCalledTimes(2)
  })

  const MB = 1024 * 1024
  const small = { durationSec: 100, width: 1280, height: 720 }
  const kept = 'content://small'
  const shared = 'file:///storage/emulated/0/a.mp4'
  // In the second case the result `less` has 4 bytes, far below 85% of 150 MB, and is used. In the
  // fourth the original has 4 bytes too, and 4 is not below 3.4, so the result is dropped. The
  // last video exceeds the 300 MB limit for reading unchanged files, and the encoder fails for its
  // path as well.
  test.each([
    ['a small one is used unchanged', { path: kept, size: 20 * MB }, 'raw'],
    ['a large one is compressed', { path: kept, size: 150 * MB }, 'less'],
    ['one that the encoder may not read is used unchanged', { path: shared, size: 150 * MB }, 'raw'],
    ['one that did not get smaller is used unchanged', { path: kept, size: 4 }, 'raw', 100],
    ['one that cannot be read is left out', { path: 'content://gone', size: 400 * MB }, undefined],
  ])('of videos, %s', async (_, video, expected, durationSec = 100) => {
    Object.assign(onPhone, { [kept]: 'raw', [shared]: 'raw', 'file:///out.mp4': 'less' })
    // A file of 4 bytes is not large, so the long duration is there to send it to the encoder.
    // Otherwise `raw` would be the outcome without any compression having been tried.
    vi.mocked(probeVideoUrl).mockResolvedValue({ ...small, durationSec: video.size === 4 ? 8000 : durationSec })
    encoder.compressVideo.mockImplementation(async ({ sourcePath }) =>
      sourcePath === kept ? { success: true, destPath: '/out.mp4' } : { success: false },
    )
    // The photo makes sure that `onConfirm` is called even when the video is left out; the test
    // waits for that call.
    const files = [
      { name: 'IMG.jpg', path: kept, mimeType: 'image/jpeg', size: 3 },
      // Some phones give no MIME type, or a wrong one.
      { name: 'V.mp4', mimeType: '', ...video },
    ]
    Object.assign(nativePlugins, { filePicker: { pickMedia: async () => ({ files }) } })
    const tell = vi.spyOn(toast, 'error')
    const { onConfirm, confirmed } = open({ initialMode: 'gallery', acceptVideo: true })
    await waitFor(() => expect(onConfirm).toHaveBeenCalled())
    expect(tell.mock.calls).toEqual(expected ? [] : [['「V.mp4」读取失败，请重新选择']])
    // Also checks that the empty MIME type was replaced by `video/mp4`; otherwise the filter would
    // find nothing.
    const films = confirmed().filter(({ file }) => file.type === 'video/mp4')
    expect(await films[0]?.file.text()).toBe(expected)
    expect(confirmed()).toHaveLength(expected ? 2 : 1)
  })

  test('an encoder that reports no progress is stopped', async () => {
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    onPhone[kept] = 'raw'
    vi.mocked(probeVideoUrl).mockResolvedValue({ ...small, durationSec: 9000 })
    // This promise never settles, so only the picker's own timer can end the compression.
    encoder.compressVideo.mockReturnValue(new Promise(() => undefined))
    const files = [{ name: 'V.mp4', mimeType: 'video/mp4', path: kept, size: 5 }]
    Object.assign(nativePlugins, { filePicker: { pickMedia: async () => ({ files }) } })
    const { onConfirm } = open({ initialMode: 'gallery', acceptVideo: true })
    // The picker starts after 100 ms and gives up after 10,000 ms of silence, that is at 10,100
    // ms. At 10,050 nothing may have happened yet; 200 ms later the limit has passed and the
    // original is used.
    await vi.advanceTimersByTimeAsync(10_050)
    expect([encoder.cancel.mock.calls.length, onConfirm.mock.calls.length]).toEqual([0, 0])
    await vi.advanceTimersByTimeAsync(200)
    await waitFor(() => expect(onConfirm).toHaveBeenCalled())
    expect(encoder.cancel).toHaveBeenCalledTimes(1)
  })
})
