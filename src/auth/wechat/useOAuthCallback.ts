import { useEffect, useRef } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { appRouter } from '@/core/navigation/appRouter'
import { messageOf } from '@/core/text/messageOf'
import { REFUSED, takeOAuthState } from './oauthState'
import { errorRoute } from './returnedError'

interface OAuthCallback {
  /** Begins the console's lines. They stay on the device, and the code is in none of them. */
  name: string
  /** The page that shows what went wrong. */
  errorPage: string
  complete: (code: string) => Promise<void>
  failure: { log: string; text: string }
}

/** Takes what WeChat sends back, once a visit: the code counts only once. */
export function useOAuthCallback({ name, errorPage, complete, failure }: OAuthCallback): void {
  const search = useSearch()
  const isHandled = useRef(false)
  useEffect(() => {
    if (isHandled.current) return
    isHandled.current = true
    const query = new URLSearchParams(search)
    const [code, error] = [query.get('code'), query.get('error')]
    if (error) {
      console.error(`[${name}] Error:`, error)
      // Whoever wrote the address chose its words.
      appRouter.push(errorRoute(errorPage, REFUSED))
    } else if (!code) {
      console.error(`[${name}] No code in URL`)
      appRouter.push(errorRoute(errorPage, REFUSED))
    } else if (takeOAuthState(query.get('state'))) {
      complete(code).catch((reason: unknown) => {
        console.error(`[${name}] ${failure.log}:`, reason)
        appRouter.replace(errorRoute(errorPage, messageOf(reason, failure.text)))
      })
    } else appRouter.push(errorRoute(errorPage, REFUSED))
  })
}
