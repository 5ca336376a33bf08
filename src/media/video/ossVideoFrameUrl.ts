import { getApiBaseUrl } from '@/core/platform/apiHost'
import { isCorsMediaHost } from '@/core/platform/corsMedia'

/** The URL of a picture of one frame. Undefined if the video isn't stored on one of the app's own hosts. */
export function ossVideoFrameUrl(url: string, second = 1, width = 400): string | undefined {
  if (!isCorsMediaHost(url)) return undefined
  const at = Math.max(0, Math.floor(second))
  return `${getApiBaseUrl()}/api/oss/video-frame?url=${encodeURIComponent(url)}&t=${at}&w=${width}`
}
