import { appLogger } from '../log/appLogger'
import { failureText } from '../log/networkFailures'

/** Answers true when it took the back action, for example by closing its overlay. */
export type BackHandler = () => boolean

interface BackInterceptor {
  handler: BackHandler
  label: string
  origin: string
}

/** What lies on top of the page, oldest first. */
const stack: BackInterceptor[] = []

/** Puts a handler on top; the answer takes exactly this registration away again. */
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

/** Asks the handlers, newest first, until one takes the back action. */
export function runBackInterceptors(): boolean {
  // A copy: handlers come and go while they are asked.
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

/** An overlay that swallows every back press is found in the console by this record. */
function mirrorForDebuggers(): void {
  const entries = stack.map(({ label, origin }) => ({ label, origin }))
  const top = entries[entries.length - 1]?.label ?? null
  Object.assign(globalThis, { __backInterceptorDebug: { count: entries.length, top, entries } })
}
