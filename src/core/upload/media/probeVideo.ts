export interface VideoProbe {
  /** 0 if the browser can't read the duration. */
  durationSec: number
  width: number
  height: number
}

const WAIT_MS = 10_000

/** Reads the duration and the dimensions of a video without loading all of it. What can't be read is 0. */
export function probeVideoUrl(url: string): Promise<VideoProbe> {
  return new Promise((resolve) => {
    const video = document.createElement('video')
    const finish = () => {
      clearTimeout(timer)
      video.onloadedmetadata = video.onerror = null
      const { duration, videoWidth, videoHeight } = video
      resolve({
        durationSec: Number.isFinite(duration) ? duration : 0,
        width: videoWidth || 0,
        height: videoHeight || 0,
      })
      video.removeAttribute('src')
      video.load()
    }
    const timer = setTimeout(finish, WAIT_MS)
    video.preload = 'metadata'
    video.muted = true
    video.onloadedmetadata = video.onerror = finish
    video.src = url
  })
}

export async function probeVideoFile(file: Blob): Promise<VideoProbe> {
  const url = URL.createObjectURL(file)
  try {
    return await probeVideoUrl(url)
  } finally {
    URL.revokeObjectURL(url)
  }
}
