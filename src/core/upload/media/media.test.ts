import { appLogger } from '../../log/appLogger'
import { fitImage } from './compressImage'
import { frameSize } from './compressVideo'
import { extractExifMetadata } from './extractExifMetadata'
import { extractMotionPhotoVideo } from './extractMotionPhotoVideo'
import { toCompressedImageFile } from './toCompressedImageFile'
import { bitrateForDuration, compressBoundsFor, shouldCompressVideo } from './videoCompressionRules'

const MIB = 1024 * 1024

/** An encoder whose files grow with the dimensions and the quality. Some browsers can't write WebP. */
function fakeEncoder(bytesPerPixel: number, canWriteWebp = true) {
  const steps: string[] = []
  const encode = async ({ width, height }: { width: number; height: number }, type: string, quality: number) => {
    steps.push(`${width}x${height} ${type.slice(6)} ${quality}`)
    const written = type === 'image/webp' && !canWriteWebp ? 'image/png' : type
    const blob = new Blob([], { type: written })
    return Object.defineProperty(blob, 'size', { value: width * height * bytesPerPixel * quality })
  }
  return { steps, encode }
}

test('a photo is scaled into its bounds, and a small one keeps its size', async () => {
  const { encode } = fakeEncoder(0.1)
  expect(await fitImage({ width: 4000, height: 3000 }, encode)).toMatchObject({ width: 3840, height: 2880 })
  expect(await fitImage({ width: 1000, height: 800 }, encode)).toMatchObject({ width: 1000, height: 800 })
  // Long screenshots keep a readable width, unless the picture would be longer than WebP allows.
  expect(await fitImage({ width: 1080, height: 12_000 }, encode)).toMatchObject({ width: 640, height: 7111 })
  expect(await fitImage({ width: 400, height: 20_000 }, encode)).toMatchObject({ width: 328, height: 16_383 })
})

test('a photo becomes a JPEG if the browser can not write WebP', async () => {
  const { encode } = fakeEncoder(0.1, false)
  const { blob, mimeType } = await fitImage({ width: 100, height: 100 }, encode)
  expect(mimeType).toBe('image/jpeg')
  expect(toCompressedImageFile('海边.png', blob).name).toBe('海边.jpg')
})

test('a heavy photo loses quality first, then size, and is refused when neither helps', async () => {
  const light = fakeEncoder(1)
  const photo = { width: 3840, height: 2880 }
  expect((await fitImage(photo, light.encode)).blob.size).toBeLessThanOrEqual(5 * MIB)
  expect(light.steps.map((step) => step.split(' ')[2])).toEqual(['0.9', '0.8', '0.7', '0.6', '0.5', '0.4'])

  const heavy = fakeEncoder(3)
  await fitImage(photo, heavy.encode)
  expect(heavy.steps.slice(5, 8)).toEqual(['3840x2880 webp 0.4', '3072x2304 webp 0.9', '2458x1843 webp 0.9'])

  const refused = fitImage({ width: 9000, height: 700 }, fakeEncoder(20).encode)
  await expect(refused).rejects.toThrow('图片压缩后仍超过 5MB，请选择更小的图片')
})

test('a file whose name is only an extension gets a complete name', () => {
  expect(toCompressedImageFile('.png', new Blob([], { type: 'image/webp' })).name).toBe('image.webp')
})

test.each([
  [{ sizeBytes: 80_000_000, durationSec: 60, width: 1280, height: 720 }, 'bitrate'],
  [{ sizeBytes: 20_000_000, durationSec: 60, width: 1920, height: 1080 }, 'resolution'],
  [{ sizeBytes: 0, durationSec: 60, width: 1280, height: 720 }, 'unreadable'],
  [{ sizeBytes: 4_000_000, durationSec: 30, width: 720, height: 1280 }, null],
  [{ sizeBytes: 104_857_601, durationSec: 0, width: 0, height: 0 }, 'size'],
])('the video %j is compressed for: %s', (video, reason) => {
  expect(shouldCompressVideo(video)).toEqual({ shouldCompress: reason !== null, reason })
})

test('a long video gets a lower bitrate, a portrait one portrait bounds, and every frame even side lengths', () => {
  expect([bitrateForDuration(600), bitrateForDuration(60), bitrateForDuration(NaN)]).toEqual([
    1_118_481, 2_500_000, 2_500_000,
  ])
  const { maxWidth, maxHeight } = compressBoundsFor(1080, 1920)
  expect(frameSize(1080, 1920, maxWidth, maxHeight)).toEqual({ width: 720, height: 1280 })
  expect(frameSize(1001, 333, 1280, 720)).toEqual({ width: 1000, height: 332 })
})

const PHOTO_FROM_THE_SOUTH =
  '/9j/4QDORXhpZgAASUkqAAgAAAADAA8BAgAGAAAAegAAAGmHBAABAAAAMgAAACWIBAABAAAARAAAAAAAAAABAAOQAgAUAAAAggAAAAAAAAAEAAEAAgACAAAAUwAAAAIABQADAAAAlgAAAAMAAgACAAAARQAAAAQABQADAAAArgAAAAAAAABMdW1lbgAAADIwMjY6MDM6MDUgMDk6MDc6MTEAHwAAAAEAAAAOAAAAAQAAABgAAAABAAAAeQAAAAEAAAAeAAAAAQAAAAAAAAABAAAA/9k='
const PHOTO_WITHOUT_HEMISPHERE =
  '/9j/4QDORXhpZgAASUkqAAgAAAADAA8BAgAGAAAAegAAAGmHBAABAAAAMgAAACWIBAABAAAARAAAAAAAAAABAAOQAgAUAAAAggAAAAAAAAACAAIABQADAAAAlgAAAAQABQADAAAArgAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAABMdW1lbgAAADIwMjY6MDM6MDUgMDk6MDc6MTEAHwAAAAEAAAAOAAAAAQAAABgAAAABAAAAeQAAAAEAAAAeAAAAAQAAAAAAAAABAAAA/9k='

test.each([
  [PHOTO_FROM_THE_SOUTH, -31.24],
  [PHOTO_WITHOUT_HEMISPHERE, 31.24],
])('the date, place and camera of a photo are read', async (photo, latitude) => {
  const metadata = await extractExifMetadata(new Blob([Buffer.from(photo, 'base64')]))
  expect(metadata).toMatchObject({ shotAt: new Date(2026, 2, 5, 9, 7, 11), longitude: 121.5, cameraMake: 'Lumen' })
  expect(metadata.latitude).toBeCloseTo(latitude)
  expect(await extractExifMetadata(new Blob(['no photo']))).toEqual({})
})

test('the video of a motion photo is found, by its declared length or by its first bytes', async () => {
  appLogger.enableConsoleLog = false
  const jpeg = (xmp = '') => `\xff\xd8http://ns.adobe.com/xap/1.0/${xmp} \xff\xd9`
  const mp4 = `\0\0\0\x18ftypmp42${'v'.repeat(120_000)}`
  const extract = async (text: string) => {
    const video = await extractMotionPhotoVideo(new File([Buffer.from(text, 'latin1')], 'IMG.1.jpg'))
    return video && [video.name, video.type, Buffer.from(await video.arrayBuffer()).toString('latin1') === mp4]
  }
  const found = ['IMG.1.mp4', 'video/mp4', true]
  // The letters "ftyp" before the video must not be taken for its beginning.
  expect(await extract(`${jpeg(`Item:Length="${mp4.length}"`)}another ftyp here${mp4}`)).toEqual(found)
  expect(await extract(`${jpeg()}by chance: ftyp${mp4}`)).toEqual(found)
  // The metadata of an HDR photo also contains a length, but the data at the end of the file isn't a video.
  expect(await extract(`${jpeg('Item:Length="120000"')}${'g'.repeat(120_000)}`)).toBeNull()
  expect(await extract(jpeg())).toBeNull()
})
