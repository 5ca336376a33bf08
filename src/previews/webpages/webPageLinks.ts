import { API_BASE_URL } from '@/core/platform/apiHost'
import { useOpenInPaneOrRoute } from '@/shell/pane/useOpenInPaneOrRoute'

export const webPageHref = (token: string): string => `/pages?token=${encodeURIComponent(token)}`

/** The token in a link to a web page; empty when there is none. */
export function parseWebPageToken(link: string): string {
  try {
    return new URL(link, 'https://app.invalid').searchParams.get('token') ?? ''
  } catch {
    return ''
  }
}

/** Opens a web page in the detail pane or, where there is none, as a page of its own. */
export function useOpenWebPage(): (page: { token: string; title?: string }) => void {
  const { open } = useOpenInPaneOrRoute()
  return ({ token, title }) => {
    if (token) open({ kind: 'webpage', pageId: token, title: title?.trim() || '网页' }, webPageHref(token))
  }
}

/** Replaces the storage keys of pictures in a page by URLs that browsers can load. */
export const resolveWebPageAssetRefs = (html: string): string =>
  html.replace(/oss:\/\/([^"'\s>)\\]+)/g, (_, key: string) => `${API_BASE_URL}/api/oss/image?key=${key}`)
