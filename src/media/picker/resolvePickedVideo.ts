import { Capacitor } from '@capacitor/core'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { readNativeFile } from '@/core/platform/readNativeFile'
import { probeVideoUrl } from '@/core/upload/media/probeVideo'
import { shouldCompressVideo } from '@/core/upload/media/videoCompressionRules'

/** A video as the phone's media picker describes it. */
interface NativeVideo {
  path: string
  name: string
  mimeType: string
  /** Bytes; 0 when the picker doesn't say. */
  size: number
}

const NO_PROGRESS_MS = 10_000
const MAX_ENCODING_MS = 90_000
/**
 * If the encoder's result has more than this share of the original's size, the video was probably copied and not
 * compressed. The result is then not used.
 */
const COPIED_RATIO = 0.85
const MAX_RAW_BYTES = 300 * 1024 * 1024
/** The paths that the encoder may read: the app's own files, and files that the system provides. */
const SAFE_PATH = /^(content:\/\/|file:\/\/\/(data\/user\/0|data\/data|private\/var\/mobile)\/)/

/** Reads a video from the phone, which compresses it first if it is too large. Null if it can't be read. */
export async function resolvePickedVideo(video: NativeVideo): Promise<File | null> {
  if (await shouldCompressNatively(video)) return (await compressVideoNatively(video)) ?? readRawVideo(video)
  appLogger.info('[NativeVideoCompress] 已在压缩档位内，跳过重编码', { size: video.size })
  return (await readRawVideo(video)) ?? compressVideoNatively(video)
}

async function shouldCompressNatively({ path, size }: NativeVideo): Promise<boolean> {
  if (size <= 0) return true
  const probe = await probeVideoUrl(Capacitor.convertFileSrc(path))
  return shouldCompressVideo({ ...probe, sizeBytes: size }).shouldCompress
}

async function compressVideoNatively({ path, name, size }: NativeVideo): Promise<File | null> {
  const sourcePath = path.slice(0, 80)
  if (!SAFE_PATH.test(path) || path.includes('..')) {
    appLogger.warn('[NativeVideoCompress] path 不在安全域，回退软编', { sourcePath })
    return null
  }
  appLogger.info('[NativeVideoCompress] 开始原生硬编压缩', { sourcePath, size })
  try {
    const { success, destPath } = await runEncoder(path)
    if (!success || !destPath) {
      appLogger.warn('[NativeVideoCompress] 压缩未成功，回退软编')
      return null
    }
    const compressedName = `${name.replace(/\.[^.]*$/, '')}_compressed.mp4`
    const file = await readNativeFile({ uri: destPath, name: compressedName, mimeType: 'video/mp4' }, '视频')
    appLogger.info('[NativeVideoCompress] 原生压缩完成', { before: size, after: file.size })
    if (size <= 0 || file.size < COPIED_RATIO * size) return file
    appLogger.warn('[NativeVideoCompress] 硬编产物未压缩（疑似直通复制），回退软编')
  } catch (failure) {
    appLogger.warn('[NativeVideoCompress] 原生压缩不可用，回退软编', { error: failureText(failure) })
  }
  return null
}

/** Runs the encoder, but stops it if it reports no progress or takes too long. */
async function runEncoder(sourcePath: string) {
  const encoder = nativePlugins.videoCompressor
  const timers: { silence?: ReturnType<typeof setTimeout>; whole?: ReturnType<typeof setTimeout> } = {}
  let wait = () => {}
  const givenUp = new Promise<never>((_, reject) => {
    const giveUp = (reason: string) => () => {
      void encoder.cancel().catch(() => undefined)
      reject(new Error(reason))
    }
    timers.whole = setTimeout(giveUp('native compress timeout'), MAX_ENCODING_MS)
    wait = () => {
      clearTimeout(timers.silence)
      timers.silence = setTimeout(giveUp('native compress no-progress timeout'), NO_PROGRESS_MS)
    }
  })
  wait()
  const listening = encoder
    .addListener('onProgress', ({ status }) => {
      if (status === 'progress') wait()
    })
    .catch(() => undefined)
  try {
    return await Promise.race([encoder.compressVideo({ sourcePath, quality: 'HIGH' }), givenUp])
  } finally {
    wait = () => {}
    clearTimeout(timers.whole)
    clearTimeout(timers.silence)
    void listening.then((handle) => handle?.remove())
  }
}

async function readRawVideo({ path, name, mimeType, size }: NativeVideo): Promise<File | null> {
  if (size > MAX_RAW_BYTES) {
    appLogger.warn('[NativeVideoCompress] 视频过大，放弃读取原始内容', { size, limit: MAX_RAW_BYTES })
    return null
  }
  try {
    const file = await readNativeFile({ uri: path, name, mimeType }, '视频')
    appLogger.info('[NativeVideoCompress] 已读取原始视频内容（回退路径）', { size: file.size })
    return file
  } catch (failure) {
    appLogger.warn('[NativeVideoCompress] 读取原始视频内容失败', { error: failureText(failure) })
    return null
  }
}
