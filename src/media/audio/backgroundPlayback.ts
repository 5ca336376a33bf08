import { appLogger } from '@/core/log/appLogger'
import { nativePlugins, type NowPlayingInfo } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'

/** Keeps the phone app playing in the background, as long as at least one of its players needs it. */

const MEDIA_COMMANDS = ['play', 'pause', 'next', 'prev'] as const
export type MediaCommand = (typeof MEDIA_COMMANDS)[number]

const owners = new Set<string>()

async function resetNative(): Promise<void> {
  const { backgroundPlayback } = nativePlugins
  try {
    await backgroundPlayback.reset()
  } catch {
    // Older app versions have no `reset`. They only end background playback when `disable` was called as often as
    // `enable`. After a reload of the page this number is unknown, but ten calls should be enough.
    for (let call = 0; call < 10; call++) backgroundPlayback.disable().catch(() => undefined)
  }
}

export async function setBackgroundPlaybackActive(active: boolean, owner = 'default'): Promise<void> {
  if (!isNativeApp() || owners.has(owner) === active) return
  if (!active) {
    owners.delete(owner)
    if (!owners.size) await resetNative()
    return
  }
  owners.add(owner)
  if (owners.size > 1) return
  try {
    await nativePlugins.backgroundPlayback.enable()
  } catch {
    // The phone couldn't turn on background playback. If the owner stayed in `owners`, its next call would do nothing.
    owners.delete(owner)
  }
}

export async function updateNowPlaying(info: NowPlayingInfo): Promise<void> {
  if (isNativeApp()) await nativePlugins.backgroundPlayback.setNowPlaying(info).catch(() => undefined)
}

/** Lets several listeners share one native event. The phone is asked for the event when the first one is added. */
function nativeEvent<Value>(name: string, start: (tell: (value: Value) => void) => Promise<unknown>) {
  const listeners = new Set<(value: Value) => void>()
  let hasStarted = false
  return (listener: (value: Value) => void): (() => void) => {
    listeners.add(listener)
    if (!hasStarted && isNativeApp()) {
      hasStarted = true
      start((value) => listeners.forEach((each) => each(value))).catch((failure: unknown) =>
        appLogger.debug(`[BackgroundPlayback] 注册${name}监听失败（旧版 APK 未含此能力，忽略）`, {
          error: String(failure),
        }),
      )
    }
    return () => {
      listeners.delete(listener)
    }
  }
}

/** The user pressed a button in the phone's playback notification. */
export const onMediaCommand = nativeEvent<MediaCommand>('媒体命令', (tell) =>
  nativePlugins.backgroundPlayback.addListener('audioCommand', ({ command }) => {
    const known = MEDIA_COMMANDS.find((each) => each === command)
    if (known) tell(known)
  }),
)

/** The user tapped the notification itself: the given page has to open. */
export const onPlayerRouteRequest = nativeEvent<string>('播放页路由', (tell) =>
  nativePlugins.backgroundPlayback.addListener('playerRoute', ({ route }) => {
    if (route) tell(route)
  }),
)

/** After a reload of the page nothing plays, but the phone may still have background playback turned on. */
if (isNativeApp()) void resetNative()
