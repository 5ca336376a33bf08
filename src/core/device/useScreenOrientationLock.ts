import { useEffect } from 'react'
import { nativePlugins } from '../platform/nativePlugins'
import { isNativeApp } from '../platform/platform'

const ignore = () => undefined

/** Sets the screen orientation of the phone, for a video for example. On unmount the phone returns to portrait. */
export function useScreenOrientationLock(mode?: string): void {
  useEffect(() => {
    if (!mode || !isNativeApp()) return undefined
    const { screenOrientation } = nativePlugins
    void (mode === 'landscape' ? screenOrientation.lockLandscape() : screenOrientation.unlock()).catch(ignore)
    return () => void screenOrientation.lockPortrait().catch(ignore)
  }, [mode])
}
