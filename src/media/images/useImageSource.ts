import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { browserIsOnline } from '@/core/link/networkService'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { withCorsParam } from '@/core/platform/corsMedia'
import { getCachedMediaUrl, revokeMediaUrls } from '@/localdata/files/mediaWarmup'

interface Shown {
  /**
   * Identifies the attempt to load the picture. After a new attempt has begun, the state of an older one is ignored.
   */
  cycle: string
  url: string | null
  /** Whether `url` is the copy cached on the device. */
  isLocal: boolean
  hasFailed: boolean
  hasLoaded: boolean
  /**
   * Whether the picture was loaded earlier in this session. The browser's cache has it then, so the device's copy is
   * neither read nor written.
   */
  isInBrowserCache: boolean
}

const MAX_LOADED_SOURCES = 2000
/**
 * Pictures loaded over the network in this session. When they are mounted again, as in a long list, the browser's cache
 * has them.
 */
const loadedSources = new Set<string>()

function remember(src: string): void {
  loadedSources.add(src)
  if (loadedSources.size > MAX_LOADED_SOURCES) loadedSources.delete(loadedSources.values().next().value!)
}

const isOfflineNow = (): boolean => networkStatusMonitor.get().state === 'offline' || !browserIsOnline()

/** Whether a picture was chosen or decrypted on this device, so that it can be shown offline. */
const isOnDevice = (src: string): boolean => /^(blob|data|file|capacitor):|_capacitor_file_/i.test(src)

/**
 * Decides whether a picture comes from the network or from the device's cache, or can't be shown. While the device is
 * online, the cache isn't read before `isNear` is true.
 */
export function useImageSource(src: string, isNear = true) {
  const readable = withCorsParam(src)
  const [isOffline, setIsOffline] = useState(isOfflineNow)
  const [attempt, setAttempt] = useState({ src, count: 0, isOffline })
  // The `src` has changed, for example from a file chosen offline to its uploaded copy: check the connection again.
  if (attempt.src !== src) setAttempt({ src, count: attempt.count + 1, isOffline })
  const cycle = `${attempt.count} ${src}`
  const needsLink = attempt.isOffline && !isOnDevice(src)
  const beginning = {
    cycle,
    url: needsLink ? null : (readable ?? src),
    isLocal: false,
    hasFailed: false,
    hasLoaded: false,
    isInBrowserCache: !needsLink && loadedSources.has(src),
  }
  const [state, setState] = useState<Shown>(beginning)
  const shown = state.cycle === cycle ? state : beginning
  const localUrls = useRef<string[]>([])

  const showLocal = (url: string) => {
    localUrls.current.push(url)
    setState({ ...beginning, url, isLocal: true })
  }
  const giveUp = () => setState({ ...beginning, url: null, hasFailed: true })

  const onCopy = useEffectEvent((url: string | null) => {
    if (url) showLocal(url)
    else if (needsLink) giveUp()
  })
  const readCopy = useEffectEvent(async () => (shown.isInBrowserCache ? null : getCachedMediaUrl(src)))
  // Offline, a placeholder is shown instead of the `img`, so `isNear` can't become true. The cached copy is therefore
  // read at once.
  const isWanted = isNear || needsLink
  useEffect(() => {
    if (!isWanted) return undefined
    const owned = localUrls.current
    let isCurrent = true
    void readCopy()
      .catch(() => null)
      .then((url) => {
        if (isCurrent) onCopy(url)
        else if (url) revokeMediaUrls([url])
      })
    return () => {
      isCurrent = false
      revokeMediaUrls(owned.splice(0))
    }
  }, [src, cycle, isWanted])

  // When the connection changes, only pictures that haven't loaded are tried again. A picture that is already shown
  // would not fire `load` a second time, and would count as missing at the next loss of connection.
  const onLinkChange = useEffectEvent(() => {
    const now = isOfflineNow()
    if (now === isOffline) return
    setIsOffline(now)
    if (!shown.hasLoaded) setAttempt({ src, count: attempt.count + 1, isOffline: now })
  })
  // Pictures that failed to load while the server was down are tried again when it is back.
  const onServerBack = useEffectEvent(() => {
    if (shown.hasFailed) setAttempt({ src, count: attempt.count + 1, isOffline: isOfflineNow() })
  })
  useEffect(() => {
    let failures = networkStatusMonitor.get().consecutiveFailures
    return networkStatusMonitor.subscribe(({ consecutiveFailures }) => {
      onLinkChange()
      if (failures && !consecutiveFailures) onServerBack()
      failures = consecutiveFailures
    })
  }, [])

  const markLoaded = () => {
    if (!shown.isLocal) remember(src)
    setState({ ...shown, hasLoaded: true })
  }

  /** Call after an error: tries the next source. Returns true when nothing is left to try. */
  const tryNext = async (): Promise<boolean> => {
    // Some hosts refuse CORS requests, but still let a page show the picture.
    if (readable && readable !== src && shown.url === readable) {
      setState({ ...shown, url: src })
      return false
    }
    const copy = shown.hasLoaded || shown.isLocal ? null : await getCachedMediaUrl(src).catch(() => null)
    if (copy) showLocal(copy)
    else giveUp()
    return !copy
  }

  return { ...shown, isOffline, isReadable: Boolean(readable) && shown.url === readable, markLoaded, tryNext }
}
