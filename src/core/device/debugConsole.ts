import { appLogger } from '../log/appLogger'
import { failureText } from '../log/networkFailures'

/** A console on the page itself, for phones that have none. Fifteen quick taps on the version switch it. */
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

/** Whether the console is on after this tap, or about to be. */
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
