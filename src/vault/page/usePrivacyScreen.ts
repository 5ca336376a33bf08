import { Capacitor } from '@capacitor/core'
import { useEffect } from 'react'
import { AppActivityStore } from '@/core/activity/AppActivityStore'
import { useAppForeground } from '@/core/activity/PageActivity'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { getPlatformName, isNativeApp } from '@/core/platform/platform'

const isAvailable = (): boolean =>
  isNativeApp() && getPlatformName() === 'android' && Capacitor.isPluginAvailable('PrivacyScreen')

const logTo = (text: string) => (failure: unknown) => appLogger.warn(text, { error: failureText(failure) })
const ignore = () => undefined

/** Android refuses screenshots of this page, and the task switcher covers it while the space is open. */
export function usePrivacyScreen(unlocked: boolean): void {
  useEffect(() => {
    if (!isAvailable()) return undefined
    const { privacyScreen } = nativePlugins
    privacyScreen.setSecure({ enabled: true }).catch(logTo('[PrivacyVault] 开启防截屏失败'))
    // Some phones leave the cover on when the app comes back.
    const uncover = () => {
      if (!AppActivityStore.getSnapshot().foreground) return
      requestAnimationFrame(() =>
        requestAnimationFrame(() => void privacyScreen.hide().catch(logTo('[PrivacyVault] 撤防窥遮罩失败'))),
      )
    }
    const stopWatching = AppActivityStore.subscribe(uncover)
    return () => {
      stopWatching()
      privacyScreen.setCover({ enabled: false }).catch(ignore)
      privacyScreen.setSecure({ enabled: false }).catch(ignore)
      privacyScreen.hide().catch(ignore)
    }
  }, [])

  const isInFront = useAppForeground()
  useEffect(() => {
    // Going to the background locks the space, and the task switcher is just taking its picture.
    if (!isAvailable() || (!unlocked && !isInFront)) return
    nativePlugins.privacyScreen.setCover({ enabled: unlocked }).catch(logTo('[PrivacyVault] 设置防窥遮罩失败'))
  }, [unlocked, isInFront])
}
