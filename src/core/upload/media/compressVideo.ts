import { VIDEO_COMPRESS_LIMITS, VIDEO_MAX_DURATION_SEC } from './videoCompressionRules'

export interface VideoCompressionOptions {
  maxDurationSec?: number
  maxWidth?: number
  maxHeight?: number
  videoBitsPerSecond?: number
  onProgress?: (percent: number) => void
}

const START_TIMEOUT_MS = 10_000
const FRAMES_PER_SECOND = 30
/**
 * If a slow device draws fewer frames than this for each second of the video, the compression fails. The result would
 * stutter, and it may be the only copy that the user keeps. The encoder of such a device drops another third of the
 * frames, so 24 drawn frames become 16.
 */
const MIN_FRAMES_IN_TIME = 24
/** After this many seconds it is certain whether the device is fast enough. */
const SETTLED_SEC = 5
/** How many seconds longer than the video the recording may take. */
const SLACK_SEC = 30

const TYPES_WITH_SOUND = [
  'video/mp4;codecs=avc1.42E01E,mp4a.40.2',
  'video/mp4;codecs=avc1,mp4a.40.2',
  'video/webm;codecs=vp9,opus',
  'video/webm;codecs=vp8,opus',
  'video/webm',
]
const SILENT_TYPES = [
  'video/mp4;codecs=avc1',
  'video/mp4',
  'video/webm;codecs=vp9',
  'video/webm;codecs=vp8',
  'video/webm',
]

/**
 * Compresses a video by playing it in a smaller size and recording that. This takes as long as the video lasts. A
 * longer video than `maxDurationSec` is cut.
 */
export async function compressVideo(
  file: Blob,
  {
    maxDurationSec = VIDEO_MAX_DURATION_SEC,
    maxWidth = VIDEO_COMPRESS_LIMITS.maxLongEdge,
    maxHeight = VIDEO_COMPRESS_LIMITS.maxShortEdge,
    videoBitsPerSecond = VIDEO_COMPRESS_LIMITS.maxVideoBitsPerSecond,
    onProgress,
  }: VideoCompressionOptions = {},
): Promise<{ blob: Blob; hasAudio: boolean }> {
  const url = URL.createObjectURL(file)
  const video: CapturableVideo = document.createElement('video')
  let stream: MediaStream | undefined
  try {
    await loadVideo(video, url)
    const seconds = Math.min(Number.isFinite(video.duration) ? video.duration : maxDurationSec, maxDurationSec)
    const canvas = document.createElement('canvas')
    Object.assign(canvas, frameSize(video.videoWidth || maxWidth, video.videoHeight || maxHeight, maxWidth, maxHeight))
    const context = canvas.getContext('2d')
    if (!context) throw new Error('Canvas 上下文不可用')
    await startPlayback(video)

    const sound = captureSound(video)
    stream = new MediaStream([...canvas.captureStream(FRAMES_PER_SECOND).getVideoTracks(), ...sound])
    const mimeType = (sound.length ? TYPES_WITH_SOUND : SILENT_TYPES).find((type) =>
      MediaRecorder.isTypeSupported(type),
    )
    const recorder = new MediaRecorder(stream, { mimeType, videoBitsPerSecond })
    const recording = record(recorder)
    const draw = () => context.drawImage(video, 0, 0, canvas.width, canvas.height)
    await Promise.race([playThrough(video, recorder, seconds, draw, onProgress), recording])
    video.pause()
    if (recorder.state !== 'inactive') recorder.stop()
    const blob = await recording
    if (!blob.size) throw new Error('视频压缩失败')
    return { blob, hasAudio: sound.length > 0 }
  } finally {
    stream?.getTracks().forEach((track) => track.stop())
    video.pause()
    video.removeAttribute('src')
    URL.revokeObjectURL(url)
  }
}

function loadVideo(video: HTMLVideoElement, url: string): Promise<void> {
  return new Promise((resolve, reject) => {
    video.muted = true
    video.playsInline = true
    video.preload = 'auto'
    video.onloadedmetadata = () => resolve()
    video.onerror = () => reject(new Error('视频加载失败'))
    video.src = url
  })
}

/** The size of a video frame, reduced to the maximum width and height. Encoders need even side lengths. */
export function frameSize(
  width: number,
  height: number,
  maxWidth: number,
  maxHeight: number,
): { width: number; height: number } {
  const factor = Math.min(1, maxWidth / width, maxHeight / height)
  const even = (side: number) => Math.max(2, Math.round(side * factor) & ~1)
  return { width: even(width), height: even(height) }
}

async function startPlayback(video: HTMLVideoElement): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('视频播放超时')), START_TIMEOUT_MS)
  })
  await Promise.race([video.play(), late]).finally(() => clearTimeout(timer))
}

interface CapturableVideo extends HTMLVideoElement {
  captureStream?: () => MediaStream
  mozCaptureStream?: () => MediaStream
  audioTracks?: { length: number }
}

/**
 * The audio tracks of a video, none for a silent one. If the browser can't capture them, this throws, and the video
 * stays uncompressed.
 */
function captureSound(video: CapturableVideo): MediaStreamTrack[] {
  const stream = video.captureStream?.() ?? video.mozCaptureStream?.()
  if (stream) return stream.getAudioTracks()
  if (video.audioTracks?.length === 0) return []
  throw new Error('无法录制视频的声音')
}

/** Starts the recorder. Resolves with the recording when the recorder has stopped. */
function record(recorder: MediaRecorder): Promise<Blob> {
  const chunks: Blob[] = []
  return new Promise((resolve, reject) => {
    recorder.ondataavailable = ({ data }) => data.size > 0 && chunks.push(data)
    recorder.onstop = () => resolve(new Blob(chunks, { type: recorder.mimeType || 'video/mp4' }))
    recorder.onerror = () => reject(new Error('视频压缩失败'))
    recorder.start()
  })
}

/**
 * Draws every frame until `seconds` of the video have been played. While the page is hidden nothing is drawn, so the
 * video and the recorder pause.
 */
async function playThrough(
  video: HTMLVideoElement,
  recorder: MediaRecorder,
  seconds: number,
  draw: () => void,
  onProgress?: (percent: number) => void,
): Promise<void> {
  const startedAt = performance.now()
  let hiddenAt: number | null = null
  let hiddenMs = 0
  const rest = () => {
    if (document.hidden && hiddenAt === null) {
      hiddenAt = performance.now()
      recorder.pause()
      video.pause()
    } else if (!document.hidden && hiddenAt !== null) {
      hiddenMs += performance.now() - hiddenAt
      hiddenAt = null
      recorder.resume()
      video.play().catch(() => undefined)
    }
  }
  document.addEventListener('visibilitychange', rest)
  rest()
  try {
    let reported = 0
    let inTime = 0
    let frame = 0
    const checkPace = () => {
      if (inTime < MIN_FRAMES_IN_TIME * Math.floor(video.currentTime)) throw new Error('视频压缩掉帧过多')
    }
    while (video.currentTime < seconds && !video.ended) {
      // If the video stalls for so long, the compression fails. Stopping here would save a video without its end.
      if (performance.now() - startedAt - hiddenMs > (seconds + SLACK_SEC) * 1000) throw new Error('视频播放超时')
      draw()
      const due = Math.floor(video.currentTime * FRAMES_PER_SECOND)
      if (due > frame) inTime += 1
      frame = due
      if (video.currentTime > SETTLED_SEC) checkPace()
      const percent = Math.min(100, Math.round((video.currentTime / seconds) * 100))
      if (percent >= reported + (reported ? 2 : 1)) onProgress?.((reported = percent))
      await new Promise(requestAnimationFrame)
    }
    checkPace()
    onProgress?.(100)
  } finally {
    document.removeEventListener('visibilitychange', rest)
  }
}
