import { getApiBaseUrl } from '@/core/platform/apiHost'
import { isCorsMediaHost } from '@/core/platform/corsMedia'

/** One picture out of a stored video. Of videos elsewhere the server makes none. */
export function ossVideoFrameUrl(url: string, second = 1, width = 400): string | undefined {
  if (!isCorsMediaHost(url)) return undefined
  const at = Math.max(0, Math.floor(second))
  return `${getApiBaseUrl()}/api/oss/video-frame?url=${encodeURIComponent(url)}&t=${at}&w=${width}`
}
