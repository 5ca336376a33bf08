import { useEffect } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { appRouter } from '@/core/navigation/appRouter'
import { mapChatRoute } from '@/core/navigation/chatLinks'
import { setInAppNavigator } from '@/core/navigation/inAppPath'
import { onPlayerRouteRequest } from '@/media/audio/backgroundPlayback'

/** Opens what a notification or a deep link asked for, also when that was before the app stood. */
export function InAppNavigatorBridge() {
  useEffect(() => setInAppNavigator(appRouter.push), [])
  return null
}

/** The notification of a playing sound leads back to its player. */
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
