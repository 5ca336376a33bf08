import { useEffect, useRef } from 'react'
import { useSearch } from 'wouter/use-browser-location'
import { appRouter } from '@/core/navigation/appRouter'
import { messageOf } from '@/core/text/messageOf'
import { REFUSED, takeOAuthState } from './oauthState'
import { errorRoute } from './returnedError'

interface OAuthCallback {
  /** Prefix of the console messages. They stay on the device, and never contain the code. */
  name: string
  /** The page that shows the error. */
  errorPage: string
  complete: (code: string) => Promise<void>
  failure: { log: string; text: string }
}

/**
 * Handles the response from WeChat, once per visit, because the code works only once. The next page has to replace this
 * one in the history. Otherwise going back would use the code again and fail.
 */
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
      // Anyone could have written the text in the URL, so it isn't shown.
      appRouter.replace(errorRoute(errorPage, REFUSED))
    } else if (!code) {
      console.error(`[${name}] No code in URL`)
      appRouter.replace(errorRoute(errorPage, REFUSED))
    } else if (takeOAuthState(query.get('state'))) {
      complete(code).catch((reason: unknown) => {
        console.error(`[${name}] ${failure.log}:`, reason)
        appRouter.replace(errorRoute(errorPage, messageOf(reason, failure.text)))
      })
    } else appRouter.replace(errorRoute(errorPage, REFUSED))
  })
}
