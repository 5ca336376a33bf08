import { appRouter } from '@/core/navigation/appRouter'
import { openExternalUrl } from '@/core/navigation/externalUrl'
import { isSafeLinkHref } from '@/core/navigation/safeLinks'
import { isDesktopWeb } from '@/core/platform/platform'

const APP_STORE_HOSTS = (
  import.meta.env.VITE_APP_STORE_HOSTS ?? 'apps.apple.com,itunes.apple.com,app.mi.com,play.google.com'
)
  .split(',')
  .map((host: string) => host.trim().toLowerCase())

function isAppStore(url: string): boolean {
  try {
    const { hostname } = new URL(url)
    return APP_STORE_HOSTS.some((host: string) => hostname === host || hostname.endsWith(`.${host}`))
  } catch {
    return false
  }
}

/** True for pages of the app's own server. The browser page refuses them, because they could leave its sandbox. */
const isOwnPage = (url: string): boolean => URL.canParse(url) && new URL(url).host === window.location.host

/** Opens a link in a new tab on desktops, and in the app's own browser page on phones. */
export function openExternalLink(url: string): void {
  if (!isSafeLinkHref(url)) return
  if (isDesktopWeb() || isOwnPage(url)) {
    openExternalUrl(url)
    return
  }
  const secure = url.replace(/^http:\/\//, 'https://')
  if (!secure.startsWith('https://') || isAppStore(secure)) openExternalUrl(secure)
  else appRouter.push(`/browser?url=${encodeURIComponent(secure)}`)
}

export const useOpenExternalLink = () => openExternalLink
