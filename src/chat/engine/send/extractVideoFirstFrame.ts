const WAIT_MS = 3000
const FRAME_AT_SECONDS = 0.1

export interface VideoFirstFrame {
  /** A JPEG as a data URL. */
  url: string | null
  /** In seconds, or 0 if unknown. */
  duration: number
  /** The width and height are in pixels, or 0 if unknown. */
  width: number
  height: number
}

/** Reads the first frame and the size of a video. Never rejects, and ends after `WAIT_MS` at the latest. */
export function extractVideoFirstFrame(file: File): Promise<VideoFirstFrame> {
  return new Promise((resolve) => {
    const source = URL.createObjectURL(file)
    const video = document.createElement('video')
    const finish = (url: string | null) => {
      clearTimeout(timer)
      video.onloadeddata = video.onseeked = video.onerror = null
      const { duration, videoWidth: width, videoHeight: height } = video
      resolve({ url, duration: Number.isFinite(duration) ? duration : 0, width, height })
      video.removeAttribute('src')
      URL.revokeObjectURL(source)
    }
    const draw = () => finish(drawFrame(video))
    const timer = setTimeout(draw, WAIT_MS)
    video.muted = true
    video.playsInline = true
    video.preload = 'auto'
    video.onloadeddata = () => {
      video.currentTime = Math.min(FRAME_AT_SECONDS, video.duration || FRAME_AT_SECONDS)
    }
    video.onseeked = draw
    video.onerror = () => finish(null)
    video.src = source
  })
}

function drawFrame(video: HTMLVideoElement): string | null {
  try {
    const canvas = document.createElement('canvas')
    canvas.width = video.videoWidth || 320
    canvas.height = video.videoHeight || 240
    canvas.getContext('2d')!.drawImage(video, 0, 0, canvas.width, canvas.height)
    return canvas.toDataURL('image/jpeg', 0.7)
  } catch {
    return null
  }
}
