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

/**
 * On Android: prevents screenshots of this page, and hides its content in the task switcher while the space is
 * unlocked.
 */
export function usePrivacyScreen(unlocked: boolean): void {
  useEffect(() => {
    if (!isAvailable()) return undefined
    const { privacyScreen } = nativePlugins
    privacyScreen.setSecure({ enabled: true }).catch(logTo('[PrivacyVault] 开启防截屏失败'))
    // When the app returns to the foreground, some phones don't remove the cover that hides the page.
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
    // When the app goes to the background, the space is locked. The cover must stay on then, because the task switcher
    // is taking its screenshot.
    if (!isAvailable() || (!unlocked && !isInFront)) return
    nativePlugins.privacyScreen.setCover({ enabled: unlocked }).catch(logTo('[PrivacyVault] 设置防窥遮罩失败'))
  }, [unlocked, isInFront])
}
