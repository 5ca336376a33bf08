/*
 * Lets the device vibrate, with `pattern` in a browser that supports it and with the plain
 * `duration` in the phone app; elsewhere nothing happens.
 */
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'

/** Vibrates through the browser if it can, otherwise through the phone app. */
export function vibrate(duration: number, pattern: number[]): void {
  if (typeof navigator.vibrate === 'function') {
    navigator.vibrate(pattern)
    return
  }
  if (!isNativeApp()) return
  nativePlugins.haptics
    .vibrate({ duration })
    .catch((failure) => appLogger.warn('[CountdownAlert] 原生 Haptics 振动失败', { error: failureText(failure) }))
}

/**
 * Zero ends a running browser pattern; the phone app's vibration ends after its `duration`.
 */
export const stopVibrating = (): void => void navigator.vibrate?.(0)
