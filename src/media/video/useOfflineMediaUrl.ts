import { useEffect, useEffectEvent, useState } from 'react'
import { toast } from 'sonner'
import { networkService } from '@/core/link/networkService'
import { getCachedMediaUrl, revokeMediaUrls, warmMediaCache } from '@/localdata/files/mediaWarmup'

interface OfflineMediaOptions {
  kind: 'video' | 'image'
  /** Shown in a toast if the device is offline and has no cached copy. */
  notCachedMessage?: string
  /** How long the video or image has to stay open before it is cached. */
  warmDelayMs?: number
  privacy?: boolean
  fileId?: string
}

/**
 * The URL of the copy that is cached on this device, or `url` if there is none. The result is undefined until that is
 * known. Otherwise a video would start with `url`, and then start again with the copy.
 */
export function useOfflineMediaUrl(url: string | undefined, options: OfflineMediaOptions): string | undefined {
  const [found, setFound] = useState<{ url: string; copy: string | null }>()
  const { notCachedMessage, warmDelayMs = 0 } = options
  const sayNotCached = useEffectEvent(() => notCachedMessage && toast.error(notCachedMessage))
  const keepCopy = useEffectEvent((address: string) => {
    const { kind, privacy, fileId } = options
    void warmMediaCache(address, kind, { privacy, fileId })
  })
  useEffect(() => {
    if (!url?.startsWith('http')) return
    let isWanted = true
    let ownCopy: string | null = null
    let timer: ReturnType<typeof setTimeout> | undefined
    void getCachedMediaUrl(url).then((copy) => {
      if (!isWanted) {
        if (copy) revokeMediaUrls([copy])
        return
      }
      ownCopy = copy
      setFound({ url, copy })
      if (copy) return
      if (networkService.getStatus()) timer = setTimeout(() => keepCopy(url), warmDelayMs)
      else sayNotCached()
    })
    return () => {
      isWanted = false
      clearTimeout(timer)
      if (ownCopy) revokeMediaUrls([ownCopy])
    }
  }, [url, warmDelayMs])
  if (!url?.startsWith('http')) return url
  return found?.url === url ? (found.copy ?? url) : undefined
}
