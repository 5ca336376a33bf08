import { appLogger } from '@/core/log/appLogger'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'

/** Detects a change of the audio output, such as headphones being plugged in, and moves playing sound there. */

const listeners = new Set<() => void>()
let hasStarted = false

const tellAll = () => listeners.forEach((listener) => listener())

async function listenToPhone(): Promise<void> {
  try {
    await nativePlugins.audioRoute.addListener('audioRouteChanged', tellAll)
    await nativePlugins.audioRoute.startListening()
  } catch (failure) {
    appLogger.debug('[AudioRoute] 原生监听启动失败（旧版 APK 未含此插件，忽略）', { error: String(failure) })
  }
}

export function onAudioRouteChange(listener: () => void): () => void {
  listeners.add(listener)
  if (!hasStarted) {
    hasStarted = true
    if (isNativeApp()) void listenToPhone()
    navigator.mediaDevices?.addEventListener?.('devicechange', tellAll)
  }
  return () => {
    listeners.delete(listener)
  }
}

type RoutableAudio = HTMLAudioElement & { setSinkId?: (id: string) => Promise<void> }

async function chooseOutput(element: RoutableAudio): Promise<boolean> {
  if (!element.setSinkId) return false
  try {
    const devices = await navigator.mediaDevices.enumerateDevices()
    const output = devices.find(({ kind, deviceId }) => kind === 'audiooutput' && deviceId)
    if (output) await element.setSinkId(output.deviceId)
    return output !== undefined
  } catch (failure) {
    appLogger.warn('[AudioRoute] setSinkId 不可用，降级为重启播放', { error: String(failure) })
    return false
  }
}

/**
 * Moves playing sound to the current output, such as headphones. If the browser can't choose an output, the sound is
 * paused and continued, because it then uses the current output.
 */
export async function rerouteAudioElement(element: HTMLAudioElement): Promise<void> {
  if (await chooseOutput(element)) return
  element.pause()
  await element
    .play()
    .catch((failure: unknown) => appLogger.warn('[AudioRoute] 路由切换后重播失败', { error: String(failure) }))
}
