import { useEffect, useEffectEvent, useState } from 'react'
import { toast } from 'sonner'
import { networkService } from '@/core/link/networkService'
import { getCachedMediaUrl, revokeMediaUrls, warmMediaCache } from '@/localdata/files/mediaWarmup'

interface OfflineMediaOptions {
  kind: 'video' | 'image'
  /** Said once when the device is offline and has no copy. */
  notCachedMessage?: string
  /** How long the medium has to stay open before a copy is kept. */
  warmDelayMs?: number
  privacy?: boolean
  fileId?: string
}

/** The copy on this device, or the address itself. Undefined while it is looked for: what starts before would start again. */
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
