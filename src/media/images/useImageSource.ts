import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { browserIsOnline } from '@/core/link/networkService'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { withCorsParam } from '@/core/platform/corsMedia'
import { getCachedMediaUrl, revokeMediaUrls } from '@/localdata/files/mediaWarmup'

interface Shown {
  /** Which attempt this belongs to. */
  cycle: string
  url: string | null
  /** The device's own copy. */
  isLocal: boolean
  hasFailed: boolean
  hasLoaded: boolean
  /** The browser has it from a moment ago: the device's copy is neither read nor written again. */
  isAgain: boolean
}

const MOST_KNOWN = 2000
/** Came over the network in this run. Tiles of long lists come and go, and each asks for its picture anew. */
const loadedHere = new Set<string>()

function remember(src: string): void {
  loadedHere.add(src)
  if (loadedHere.size > MOST_KNOWN) loadedHere.delete(loadedHere.values().next().value!)
}

const isOfflineNow = (): boolean => networkStatusMonitor.get().state === 'offline' || !browserIsOnline()

/** Chosen or decrypted here: no link is needed for it. */
const isOnDevice = (src: string): boolean => /^(blob|data|file|capacitor):|_capacitor_file_/i.test(src)

/** Decides what a picture shows: the network's copy, the device's, or neither. Far from the view it asks for none. */
export function useImageSource(src: string, isNear = true) {
  const readable = withCorsParam(src)
  const [isOffline, setIsOffline] = useState(isOfflineNow)
  const [attempt, setAttempt] = useState({ src, count: 0, isOffline })
  // A picture chosen without a link becomes that of the server: the link is asked about anew.
  if (attempt.src !== src) setAttempt({ src, count: attempt.count + 1, isOffline })
  const cycle = `${attempt.count} ${src}`
  const needsLink = attempt.isOffline && !isOnDevice(src)
  const beginning = {
    cycle,
    url: needsLink ? null : (readable ?? src),
    isLocal: false,
    hasFailed: false,
    hasLoaded: false,
    isAgain: !needsLink && loadedHere.has(src),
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
  const readCopy = useEffectEvent(async () => (shown.isAgain ? null : getCachedMediaUrl(src)))
  // Without a link there is no picture yet whose place could be watched.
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

  // A link that went or came starts anew only what is not there already. What is shown would not load a second time,
  // and so would count as missing when the link goes again.
  const onLinkChange = useEffectEvent(() => {
    const now = isOfflineNow()
    if (now === isOffline) return
    setIsOffline(now)
    if (!shown.hasLoaded) setAttempt({ src, count: attempt.count + 1, isOffline: now })
  })
  // While the server was in trouble it gave no pictures either. They come by themselves, without leaving the page.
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

  /** True when nothing is left to try. */
  const tryNext = async (): Promise<boolean> => {
    // Some hosts refuse reads from other pages but show the picture all the same.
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
