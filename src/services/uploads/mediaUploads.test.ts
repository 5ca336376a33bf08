import { createTestServer } from '@/../server/testServer'
import { appLogger } from '@/core/log/appLogger'
import { compressImage, decodeImage, UnknownPicture } from '@/core/upload/media/compressImage'
import { compressVideo } from '@/core/upload/media/compressVideo'
import { extractExifMetadata } from '@/core/upload/media/extractExifMetadata'
import { probeVideoFile } from '@/core/upload/media/probeVideo'
import { XhrOverFetch } from '@/core/upload/XhrOverFetch'
import { createMediaUploads } from './mediaUploads'
import { prepareMediaFiles } from './prepareMediaFiles'
import type { MediaUploadState } from './uploadState'

// These modules need a real browser to decode images and videos.
vi.mock('@/core/upload/media/compressImage')
vi.mock('@/core/upload/media/compressVideo')
vi.mock('@/core/upload/media/probeVideo')
vi.mock('@/core/upload/media/extractExifMetadata')

async function start() {
  const server = createTestServer()
  const { token } = await server.signIn()
  const forms: Record<string, FormDataEntryValue>[] = []
  vi.stubGlobal('localStorage', { getItem: () => token })
  vi.stubGlobal('XMLHttpRequest', XhrOverFetch)
  vi.stubGlobal('fetch', (url: string, init: RequestInit) => {
    if (init.body instanceof FormData) forms.push(Object.fromEntries(init.body))
    return server.fetch(url, init)
  })
  appLogger.enableConsoleLog = false
  const states: MediaUploadState[] = []
  return { server, forms, states, uploads: createMediaUploads((state) => states.push(state)) }
}

const jpeg = new File(['picked'], '海边.jpg', { type: 'image/jpeg' })
const compressed = { blob: new Blob(['small'], { type: 'image/webp' }), width: 1, height: 1, mimeType: 'image/webp' }

test.each([
  ['without EXIF data', {}, undefined],
  ['with EXIF data but no known value', { shotAt: undefined }, '{}'],
  ['with a position', { latitude: 31.24, longitude: undefined }, '{"latitude":31.24}'],
])('a photo %s is compressed before the upload', async (_, metadata, exif) => {
  const { forms, states, uploads } = await start()
  vi.mocked(compressImage).mockResolvedValue(compressed)
  vi.mocked(extractExifMetadata).mockResolvedValue(metadata)
  const record = await uploads.uploadImage(jpeg, undefined, { folderId: 'f1' })
  expect(record).toMatchObject({ filename: '海边.webp', size: 5 })
  expect(forms[0]).toMatchObject({ folderId: 'f1', ...(exif && { exif }) })
  expect('exif' in forms[0]!).toBe(exif !== undefined)
  const steps = states.map((state) => [state.isCompressing, state.isUploading, state.progress])
  expect(steps).toEqual([
    [true, false, 0],
    [false, true, 0],
    [false, false, 100],
  ])
})

test.each([
  ['笑.gif', 'image/gif', 'GIF89a moves'],
  ['贴纸.webp', 'image/webp', 'RIFF0000WEBPVP8X000000000000000000ANIM'],
  ['加载.png', 'image/png', '\x89PNG IHDR acTL IDAT'],
])('%s is uploaded unchanged, because compressing would remove the animation', async (name, type, bytes) => {
  const { uploads } = await start()
  vi.mocked(compressImage).mockResolvedValue(compressed)
  vi.mocked(decodeImage).mockResolvedValue({ naturalWidth: 8, naturalHeight: 8 } as HTMLImageElement)
  vi.mocked(extractExifMetadata).mockResolvedValue({})
  const record = await uploads.uploadImage(new File([bytes], name, { type }))
  expect(record).toMatchObject({ filename: name, mimeType: type })
})

test('an image that the browser can’t decode is uploaded unchanged', async () => {
  const { uploads } = await start()
  vi.mocked(extractExifMetadata).mockResolvedValue({})
  vi.mocked(compressImage).mockRejectedValue(new UnknownPicture('图片加载失败'))
  const record = await uploads.uploadImageOrFile(new File(['heic'], '海边.heic', { type: 'image/heic' }), {})
  expect(record).toMatchObject({ filename: '海边.heic', mimeType: 'image/heic', size: 4, isDocument: true })
})

test('a failed photo upload is shown on the screen and thrown to the caller', async () => {
  const { states, uploads } = await start()
  vi.mocked(extractExifMetadata).mockResolvedValue({})
  const message = '图片压缩后仍超过 5MB，请选择更小的图片'
  vi.mocked(compressImage).mockRejectedValue(new Error(message))
  await expect(uploads.uploadImage(jpeg)).rejects.toThrow(message)
  expect(states[states.length - 1]).toEqual({ isUploading: false, progress: 0, error: message, isCompressing: false })
})

test('a voice recording is uploaded with its duration, its purpose and a file name that fits its format', async () => {
  const { forms, uploads } = await start()
  const audio = new Blob(['sound'], { type: 'audio/webm;codecs=opus' })
  const record = await uploads.uploadVoiceRecording(audio, 12.6)
  expect(record).toMatchObject({ filename: 'audio.webm', duration: 13 })
  expect(forms[0]).toMatchObject({ duration: '13', purpose: 'recording' })
  await uploads.uploadAudio(new Blob(['sound'], { type: 'audio/x-m4a' }), '  ', { duration: 1 })
  expect((forms[1]!.file as File).name).toBe('audio.m4a')
})

const film = new File(['film'], '旅行.mov', { type: 'video/quicktime' })

test('a video within the limits is uploaded unchanged, and its progress is reported', async () => {
  const { uploads, states } = await start()
  vi.mocked(probeVideoFile).mockResolvedValue({ durationSec: 29.7, width: 1280, height: 720 })
  const onCompressed = vi.fn()
  const onProgress = vi.fn()
  const record = await uploads.uploadVideo(film, { onCompressed, onProgress })
  expect(record).toMatchObject({ filename: '旅行.mov', duration: 30 })
  expect(onCompressed).toHaveBeenCalledWith(film, film)
  expect(onProgress).toHaveBeenLastCalledWith(100)
  expect(states.some(({ isUploading, progress }) => isUploading && progress > 0)).toBe(true)
})

test('a larger video is compressed; if that fails, the original is uploaded', async () => {
  const { uploads } = await start()
  vi.mocked(probeVideoFile).mockImplementation(async (file) =>
    file === film ? { durationSec: 30, width: 1920, height: 1080 } : { durationSec: 0, width: 1280, height: 720 },
  )
  const blob = new Blob(['small'], { type: 'video/webm;codecs=vp9,opus' })
  vi.mocked(compressVideo).mockResolvedValueOnce({ blob, hasAudio: true })
  expect(await uploads.uploadVideo(film)).toMatchObject({ filename: '旅行.webm', mimeType: 'video/webm', duration: 30 })

  vi.mocked(compressVideo).mockRejectedValueOnce(new Error('无法录制视频的声音'))
  const onCompressFailed = vi.fn()
  expect(await uploads.uploadVideo(film, { onCompressFailed })).toMatchObject({ filename: '旅行.mov', size: 4 })
  expect(onCompressFailed).toHaveBeenCalledWith(film)
})

test('if the device is busy while the app starts, a queued video is compressed at the second attempt', async () => {
  vi.mocked(probeVideoFile).mockResolvedValue({ durationSec: 30, width: 1920, height: 1080 })
  const blob = new Blob(['small'], { type: 'video/mp4' })
  vi.mocked(compressVideo)
    .mockRejectedValueOnce(new Error('视频压缩掉帧过多'))
    .mockResolvedValueOnce({ blob, hasAudio: true })
  expect(await prepareMediaFiles('video', [film])).toMatchObject([{ name: '旅行.mp4', size: 5 }])
})
