import { useEffect, useState } from 'react'
import { useScreenOrientationLock } from '@/core/device/useScreenOrientationLock'
import { isNativeApp } from '@/core/platform/platform'

const CONTROLS_MS = 3500

type LockableOrientation = ScreenOrientation & { lock?: (mode: string) => Promise<void> }

/** Full-screen landscape mode. The controls disappear after a while, and a tap shows them again. */
export function useLandscape() {
  const [isOn, setOn] = useState(false)
  const [hasControls, setControls] = useState(true)
  useScreenOrientationLock(isOn ? 'landscape' : undefined)
  useEffect(() => {
    if (!isOn || !hasControls) return undefined
    const timer = setTimeout(() => setControls(false), CONTROLS_MS)
    return () => clearTimeout(timer)
  }, [isOn, hasControls])
  useEffect(() => {
    if (!isOn || isNativeApp()) return undefined
    const orientation = globalThis.screen?.orientation as LockableOrientation | undefined
    // Most browsers only lock the orientation in full-screen mode. If that fails, the landscape layout is shown anyway.
    orientation?.lock?.('landscape').catch(() => undefined)
    return () => orientation?.unlock?.()
  }, [isOn])
  return {
    isOn,
    hasControls,
    enter: () => {
      setControls(true)
      setOn(true)
    },
    leave: () => setOn(false),
    toggleControls: () => setControls(!hasControls),
  }
}
