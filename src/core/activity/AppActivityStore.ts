import { App } from '@capacitor/app'
import { networkStatusMonitor } from '../link/networkStatusMonitor'
import { isNativeApp } from '../platform/platform'

export interface AppActivity {
  foreground: boolean
  /** Whether the device is online. Also true if the device has a connection but the server doesn't respond. */
  online: boolean
}

const AT_START: AppActivity = { foreground: true, online: true }

let snapshot = AT_START
let stopSource: (() => void) | undefined
const listeners = new Set<() => void>()

/** Whether the app is in the foreground and online. The store observes this only while it has subscribers. */
export const AppActivityStore = {
  getSnapshot: (): AppActivity => snapshot,

  getServerSnapshot: (): AppActivity => AT_START,

  subscribe: (listener: () => void): (() => void) => {
    listeners.add(listener)
    stopSource ??= startSource()
    return () => {
      listeners.delete(listener)
      if (listeners.size) return
      stopSource?.()
      stopSource = undefined
    }
  },
}

function startSource(): () => void {
  let visible = !document.hidden
  let active = true

  const recompute = () => {
    const foreground = visible && active
    const online = networkStatusMonitor.get().state !== 'offline'
    document.documentElement.setAttribute('data-app-active', String(foreground))
    if (foreground === snapshot.foreground && online === snapshot.online) return
    snapshot = { foreground, online }
    ;[...listeners].forEach((listener) => listener())
  }
  const readVisibility = () => {
    visible = !document.hidden
    recompute()
  }
  const changeActive = (isActive: boolean) => {
    active = isActive
    // On some phones the app becomes active before the page gets its visibility event, so the page is then treated as
    // visible.
    if (isActive) visible = true
    recompute()
  }

  document.addEventListener('visibilitychange', readVisibility)
  const leaveMonitor = networkStatusMonitor.subscribe(recompute)
  const leaveNative = isNativeApp() ? watchNativeState(changeActive) : undefined
  recompute()
  return () => {
    document.removeEventListener('visibilitychange', readVisibility)
    leaveMonitor()
    leaveNative?.()
  }
}

function watchNativeState(tell: (isActive: boolean) => void): () => void {
  let stopped = false
  let hasChanged = false
  const registration = App.addListener('appStateChange', ({ isActive }) => {
    if (stopped) return
    hasChanged = true
    tell(isActive)
  })
  // If an event arrives before this result, the result is outdated and ignored.
  App.getState()
    .then(({ isActive }) => {
      if (!stopped && !hasChanged) tell(isActive)
    })
    .catch(() => undefined)
  return () => {
    stopped = true
    registration.then((handle) => handle.remove()).catch(() => undefined)
  }
}
