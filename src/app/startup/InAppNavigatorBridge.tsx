import { useEffect } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import { mapChatRoute } from '@/core/navigation/chatLinks'
import { setInAppNavigator } from '@/core/navigation/inAppPath'
import { onPlayerRouteRequest } from '@/media/audio/backgroundPlayback'

/**
 * Lets notifications and links open pages of the app. If the user tapped one before the app was rendered, its page
 * opens now.
 */
export function InAppNavigatorBridge() {
  useEffect(() => setInAppNavigator(appRouter.push), [])
  return null
}

/** Opens the player when the user taps the notification of a playing sound. */
export function PlayerRouteBridge() {
  useEffect(
    () =>
      onPlayerRouteRequest((route) => {
        if (!route) return
        appLogger.info('[BackgroundPlayback] 通知点击返回播放页', { route })
        appRouter.push(mapChatRoute(route))
      }),
    [],
  )
  return null
}
