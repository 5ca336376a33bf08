import { appLogger } from '../log/appLogger'
import { failureText } from '../log/networkFailures'

/**
 * A debug console on the page, for phones without developer tools. Fifteen quick taps on the version number switch it
 * on and off.
 */
const TAPS = 15
const QUICK_MS = 3_000

let console: { destroy: () => void } | undefined
let hasChecked = false
let taps = 0
let lastTap = 0

export async function initDebugConsole(force = false): Promise<boolean> {
  if (hasChecked && !force) return console !== undefined
  hasChecked = true
  if (!force && import.meta.env.VITE_DEBUG_CONSOLE !== 'true') return false
  try {
    const { default: eruda } = await import('eruda')
    eruda.init()
    console = eruda
    appLogger.info('[DebugConsole] 调试控制台已开启')
    return true
  } catch (failure) {
    appLogger.error('[DebugConsole] 调试控制台初始化失败', { error: failureText(failure) })
    return false
  }
}

/** Counts a tap on the version number. Returns whether the console is on, or was switched on by this tap. */
export function countDebugConsoleTap(): boolean {
  const now = Date.now()
  taps = now - lastTap > QUICK_MS ? 1 : taps + 1
  lastTap = now
  if (taps < TAPS) return console !== undefined
  taps = 0
  if (!console) {
    void initDebugConsole(true)
    return true
  }
  console.destroy()
  console = undefined
  appLogger.info('[DebugConsole] 调试控制台已关闭')
  return false
}
