import { appLogger } from '../log/appLogger'
import { failureText } from '../log/networkFailures'

/** Returns true if it has handled the back action, for example by closing its overlay. */
export type BackHandler = () => boolean

interface BackInterceptor {
  handler: BackHandler
  label: string
  origin: string
}

/** The handlers of all overlays and forms that are open, oldest first. */
const stack: BackInterceptor[] = []

/** Adds a handler on top of the stack. Returns a function that removes exactly this registration. */
export function registerBackInterceptor(handler: BackHandler): () => void {
  const entry: BackInterceptor = { handler, label: printable(handler), origin: '' }
  stack.push(entry)
  mirrorForDebuggers()
  return () => {
    const place = stack.lastIndexOf(entry)
    if (place < 0) return
    stack.splice(place, 1)
    mirrorForDebuggers()
  }
}

/** Calls the handlers, newest first, until one handles the back action. */
export function runBackInterceptors(): boolean {
  // A copy, because handlers may be added or removed during the loop.
  return [...stack].reverse().some(({ handler }) => {
    try {
      return handler() === true
    } catch (failure) {
      appLogger.error('[BackInterceptor] handler threw', { error: failureText(failure) })
      return false
    }
  })
}

function printable(handler: BackHandler): string {
  try {
    return String(handler).replace(/\s+/g, ' ').trim().slice(0, 160)
  } catch {
    return '<unprintable>'
  }
}

/** Makes the stack available in the console, to find an overlay that wrongly handles every back action. */
function mirrorForDebuggers(): void {
  const entries = stack.map(({ label, origin }) => ({ label, origin }))
  const top = entries[entries.length - 1]?.label ?? null
  Object.assign(globalThis, { __backInterceptorDebug: { count: entries.length, top, entries } })
}
