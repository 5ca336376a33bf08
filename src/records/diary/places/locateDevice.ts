import { appLogger } from '@/core/log/appLogger'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'
import { withTimeout } from './withTimeout'

type Phase = 'native-fast' | 'native-precise' | 'web-fast' | 'web-precise'

export interface GeoFix {
  latitude: number
  longitude: number
  /** Metres; -1 when the device gives none. */
  accuracy: number
  platform: 'native' | 'web'
  phase: Phase
}

/** The reason why no position was found. `code` is the error code of the browser or of the phone plug-in. */
export class LocationFailure extends Error {
  constructor(
    message: string,
    readonly code?: string,
    readonly phase?: Phase | 'permission',
  ) {
    super(message)
  }

  static from(failure: unknown, phase: Phase | 'permission'): LocationFailure {
    const { code, message } = (failure ?? {}) as { code?: string | number; message?: string }
    return new LocationFailure(message ?? String(failure), code === undefined ? undefined : String(code), phase)
  }
}

/** The fast phases accept a position that is up to ten minutes old; only the precise ones wait for satellites. */
const ATTEMPTS: Record<Phase, PositionOptions & { enableLocationFallback?: boolean }> = {
  'native-fast': { enableHighAccuracy: false, timeout: 5_000, maximumAge: 600_000, enableLocationFallback: true },
  'native-precise': { enableHighAccuracy: true, timeout: 25_000, maximumAge: 60_000, enableLocationFallback: true },
  'web-fast': { enableHighAccuracy: false, timeout: 8_000, maximumAge: 600_000 },
  'web-precise': { enableHighAccuracy: true, timeout: 15_000, maximumAge: 60_000 },
}
/** The app waits this much longer than the device's own timeout, because some devices never answer. */
const GUARD_MS = 5_000

const DENIED = 'OS-PLUG-GLOC-0003'
const FATAL_CODES = ['0007', '0009', '0011', '0017', '0018'].map((number) => `OS-PLUG-GLOC-${number}`)

export const isDenied = ({ code, message }: LocationFailure): boolean =>
  code === '1' || code === DENIED || /denied|permission/i.test(message)

/** A second attempt would not help: location is switched off or not permitted. */
const isFatal = (failure: LocationFailure): boolean =>
  FATAL_CODES.includes(failure.code ?? '') ||
  isDenied(failure) ||
  /not enabled|both network and location/i.test(failure.message)

export const locateDevice = (): Promise<GeoFix> => (isNativeApp() ? locateNative() : locateWeb())

async function locateNative(): Promise<GeoFix> {
  const isFine = await askPermission()
  try {
    return await attempt('native-fast')
  } catch (caught) {
    const failure = caught as LocationFailure
    const { code, message } = failure
    appLogger.warn('[Geolocation] 快速定位未命中，进入高精度阶段', { code, message, isFine })
    if (isFatal(failure) || !isFine) throw failure
    return attempt('native-precise')
  }
}

/** Asks for the permission. True if the app may know the exact position, false if only an approximate one. */
async function askPermission(): Promise<boolean> {
  const { geolocation } = nativePlugins
  try {
    let granted = await geolocation.checkPermissions()
    if (granted.location !== 'granted') granted = await geolocation.requestPermissions({ permissions: ['location'] })
    if (granted.location === 'granted') return true
    if (granted.coarseLocation === 'granted') return false
  } catch (failure) {
    throw LocationFailure.from(failure, 'permission')
  }
  throw new LocationFailure('Location permission request was denied.', DENIED, 'permission')
}

async function locateWeb(): Promise<GeoFix> {
  if (!navigator.geolocation) throw new LocationFailure('您的浏览器不支持地理位置功能')
  try {
    return await attempt('web-fast')
  } catch (failure) {
    if (isFatal(failure as LocationFailure)) throw failure
    return attempt('web-precise')
  }
}

async function attempt(phase: Phase): Promise<GeoFix> {
  const options = ATTEMPTS[phase]
  const platform = phase.startsWith('native') ? 'native' : 'web'
  const answer: Promise<{ coords: Pick<GeolocationCoordinates, 'latitude' | 'longitude' | 'accuracy'> }> =
    platform === 'native'
      ? nativePlugins.geolocation.getCurrentPosition(options)
      : new Promise<GeolocationPosition>((found, lost) => {
          navigator.geolocation.getCurrentPosition(found, lost, options)
        })
  try {
    const { coords } = await withTimeout(answer, options.timeout! + GUARD_MS, '获取位置超时')
    const { latitude, longitude, accuracy } = coords
    return { latitude, longitude, accuracy: Math.round(accuracy ?? -1), platform, phase }
  } catch (failure) {
    throw LocationFailure.from(failure, phase)
  }
}
