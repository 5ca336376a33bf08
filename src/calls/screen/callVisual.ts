import { useEffect, useState } from 'react'
import type { CallState } from '../call/CallStore'
import type { OrbState } from '../orb/orbPresets'

export interface CallVisual {
  state: OrbState | 'ended'
  label: string
}

/** What the orb shows. If several things happen at once, the first match below counts. */
export function selectCallVisual(call: CallState): CallVisual {
  if (call.status === 'idle') return { state: 'connecting', label: '连接中…' }
  if (call.status === 'ended') return { state: 'ended', label: '' }
  if (call.toolItems.some(({ phase }) => phase === 'running')) return { state: 'working', label: '正在安排…' }
  if (call.isAssistantSpeaking) return { state: 'weaving', label: '正在说话…' }
  if (call.userAsr.trim()) return { state: 'listening', label: '正在聆听…' }
  if (call.isThinking) return { state: 'solving', label: '正在思考…' }
  return { state: 'listening', label: '' }
}

const ENTRY_DELAY_MS: Partial<Record<CallVisual['state'], number>> = { solving: 260, working: 220 }
const MINIMUM_MS: Partial<Record<CallVisual['state'], number>> = { connecting: 320, solving: 460, working: 520 }

const isImmediate = ({ state, label }: CallVisual): boolean =>
  state === 'connecting' || state === 'weaving' || (state === 'listening' && label !== '')

/** Delays changes: a state that passes quickly is never shown, and a shown state stays for a minimum time. */
export function useDisplayedCallVisual({ state, label }: CallVisual, isStill: boolean): CallVisual {
  const [shown, setShown] = useState(() => ({ state, label, since: performance.now() }))
  const isSame = shown.state === state && shown.label === label
  // After the end of the call, the orb keeps its last state while it fades out.
  const isAtOnce = state !== 'ended' && (isStill || isImmediate({ state, label }))
  useEffect(() => {
    if (isSame || state === 'ended') return undefined
    const left = (MINIMUM_MS[shown.state] ?? 0) - (performance.now() - shown.since)
    const delay = isAtOnce ? 0 : Math.max(ENTRY_DELAY_MS[state] ?? 0, left, 0)
    const timer = setTimeout(() => setShown({ state, label, since: performance.now() }), delay)
    return () => clearTimeout(timer)
  }, [state, label, isSame, isAtOnce, shown])
  return isAtOnce ? { state, label } : shown
}
