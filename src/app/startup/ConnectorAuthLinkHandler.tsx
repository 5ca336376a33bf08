import { App } from '@capacitor/app'
import { useEffect } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { isSameRoute } from '@/core/pages/routePath'
import { isNativeApp } from '@/core/platform/platform'

const LINK = 'velmorine://connector/feishu?'
const RESULTS = ['connected', 'cancelled', 'wrong-account', 'failed']
const CONNECTORS_PATH = '/p/connectors'

/**
 * Handles the link by which the authorisation page of a connected service returns to this app. The link may also have
 * started the app.
 */
export function ConnectorAuthLinkHandler() {
  useEffect(() => {
    if (!isNativeApp()) return
    let isMounted = true
    let wasHandled = false
    const take = (url?: string) => {
      const query = new URLSearchParams(url?.startsWith(LINK) ? url.slice(LINK.length) : '')
      const [result, code] = [query.get('result'), query.get('code')]
      if (!isMounted || !result || !RESULTS.includes(result)) return
      wasHandled = true
      const target = `${CONNECTORS_PATH}?feishuAuth=${result}${code ? `&code=${encodeURIComponent(code)}` : ''}`
      if (isSameRoute(window.location.pathname, CONNECTORS_PATH)) appRouter.replace(target)
      else appRouter.push(target)
    }
    const listener = App.addListener('appUrlOpen', ({ url }) => take(url))
    App.getLaunchUrl()
      .then((launch) => {
        if (!wasHandled) take(launch?.url)
      })
      .catch(() => undefined)
    return () => {
      isMounted = false
      listener.then((handle) => handle.remove()).catch(() => undefined)
    }
  }, [])
  return null
}
