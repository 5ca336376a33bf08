import { useEffect } from 'react'
import { nativePlugins } from '../platform/nativePlugins'
import { isNativeApp } from '../platform/platform'

const ignore = () => undefined

/** Turns the phone for a screen that wants it so, such as a video, and back to portrait when it is left. */
export function useScreenOrientationLock(mode?: string): void {
  useEffect(() => {
    if (!mode || !isNativeApp()) return undefined
    const { screenOrientation } = nativePlugins
    void (mode === 'landscape' ? screenOrientation.lockLandscape() : screenOrientation.unlock()).catch(ignore)
    return () => void screenOrientation.lockPortrait().catch(ignore)
  }, [mode])
}
