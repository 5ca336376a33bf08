import { AppActivityStore } from '../activity/AppActivityStore'
import { appLogger } from '../log/appLogger'
import { failureText } from '../log/networkFailures'
import { nativePlugins } from '../platform/nativePlugins'
import { isNativeApp } from '../platform/platform'
import { onSessionEnd } from '../session/sessionEnd'

/** The reasons for which the screen has to stay on. */
const reasons = new Set<string>()
let leaveActivity: (() => void) | undefined
let queue = Promise.resolve()

let nativeHeld = false
let browserLock: WakeLockSentinel | undefined

/** Keeps the screen on while the app is in the foreground, until every reason for it has ended. Never rejects. */
export function acquireScreenWakeLock(reason = 'countdown'): Promise<void> {
  reasons.add(reason)
  leaveActivity ??= AppActivityStore.subscribe(() => void sync())
  return sync()
}

export function releaseScreenWakeLock(reason = 'countdown'): Promise<void> {
  reasons.delete(reason)
  return reasons.size ? sync() : releaseAllScreenWakeLocks()
}

export function releaseAllScreenWakeLocks(): Promise<void> {
  reasons.clear()
  leaveActivity?.()
  leaveActivity = undefined
  return sync()
}

onSessionEnd('traces', () => void releaseAllScreenWakeLocks())

/** Requests or releases the wake lock, whichever is needed now. Calls run one after the other. */
function sync(): Promise<void> {
  queue = queue
    .then(() => (reasons.size && AppActivityStore.getSnapshot().foreground ? hold() : release()))
    .catch((failure) => warn('[ScreenWakeLock] 状态同步失败', failure))
  return queue
}

const hold = (): Promise<void> => (isNativeApp() ? holdNative() : holdInBrowser())
const release = (): Promise<void> => (isNativeApp() ? releaseNative() : releaseInBrowser())

async function holdNative(): Promise<void> {
  if (nativeHeld) return
  try {
    await nativePlugins.keepAwake.keepAwake()
    nativeHeld = true
    appLogger.info('[ScreenWakeLock] 屏幕常亮已开启（原生）')
  } catch (failure) {
    warn('[ScreenWakeLock] 屏幕常亮不可用（原生）', failure)
  }
}

async function releaseNative(): Promise<void> {
  if (!nativeHeld) return
  try {
    await nativePlugins.keepAwake.allowSleep()
    nativeHeld = false
    appLogger.info('[ScreenWakeLock] 屏幕常亮已释放（原生）')
  } catch (failure) {
    warn('[ScreenWakeLock] 释放屏幕常亮失败（原生）', failure)
  }
}

async function holdInBrowser(): Promise<void> {
  const { wakeLock } = navigator as { wakeLock?: WakeLock }
  if (!wakeLock || (browserLock && !browserLock.released)) return
  try {
    const lock = await wakeLock.request('screen')
    browserLock = lock
    // The browser releases the lock by itself when the page is hidden, so a new one has to be requested later.
    lock.addEventListener('release', () => {
      if (browserLock !== lock) return
      browserLock = undefined
      appLogger.info('[ScreenWakeLock] 屏幕常亮已释放')
    })
    appLogger.info('[ScreenWakeLock] 屏幕常亮已开启')
  } catch (failure) {
    browserLock = undefined
    warn('[ScreenWakeLock] 屏幕常亮不可用', failure)
  }
}

async function releaseInBrowser(): Promise<void> {
  const lock = browserLock
  if (!lock) return
  browserLock = undefined
  try {
    await lock.release()
  } catch (failure) {
    warn('[ScreenWakeLock] 释放屏幕常亮失败', failure)
  }
}

const warn = (message: string, failure: unknown): void => appLogger.warn(message, { error: failureText(failure) })
