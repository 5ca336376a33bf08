import { mapChatRoute } from '@/core/navigation/chatLinks'
import { appRouteTable } from '@/core/pages/appRouteTable'
import { resolveAssistantPage } from '@/core/pages/assistantPages'
import { normalizeRoutePath } from '@/core/pages/routePath'
import { findWithinMarks, replaceMatches } from './links/findWithinMarks'
import { REGIONS, rewriteOutside } from './links/protectRegions'

export interface AppLinkTarget {
  href: string
  label: string
}

/** Pages that a link in a reply must not open. */
const EXCLUDED_APP_LINK_ROUTES = [
  '/login',
  '/bind-phone',
  '/auth/wechat/callback',
  '/profile/security/wechat-callback',
  '/invite',
  '/private',
  '/share/message',
  '/workout/share',
  '/profile/deletion',
  '/agreement',
  '/privacy',
  '/browser',
  '/image-search',
  '/call',
]

/** A "/" alone is plain text. It is a link to the chat only if it has one of these query parameters. */
const APP_LINK_ROOT_QUERY_KEYS = [
  'sessionId',
  'messageId',
  'message',
  'q',
  'scene',
  'review',
  'goal_recommend',
  'future_growth',
]

const queryOf = (href: string): URLSearchParams => new URLSearchParams(href.replace(/#.*$/s, '').split('?')[1] ?? '')
const routeOf = (href: string): string => normalizeRoutePath(href.replace(/[?#].*$/s, ''))

/** The page of the app that belongs to a path; undefined if a reply must not link to it. */
export function resolveAppLink(text: string): AppLinkTarget | undefined {
  const path = text.trim()
  // eslint-disable-next-line no-control-regex
  if (!/^\/(?!\/)/.test(path) || /[\s"'`<>\\\u0000-\u001f\u007f]/.test(path)) return undefined
  const href = mapChatRoute(path)
  if (href === '/?adminAssistant=today') return { href, label: '今日活跃用户' }
  const page = resolveAssistantPage(href)
  if (page) return { href: page.href, label: page.label }
  const route = routeOf(href)
  if (route === '/' && href === path && !APP_LINK_ROOT_QUERY_KEYS.some((key) => queryOf(href).get(key)))
    return undefined
  const isKnown = Object.prototype.hasOwnProperty.call(appRouteTable, route)
  if (!isKnown || route.includes('[') || EXCLUDED_APP_LINK_ROUTES.includes(route)) return undefined
  return { href, label: themePreviewIdOf(href) ? '打开主题预览' : '打开页面' }
}

/** The id of the theme in a link that opens a theme preview. */
export const themePreviewIdOf = (href: string): string | undefined =>
  routeOf(href) === '/profile/theme' ? queryOf(href).get('themeId') || undefined : undefined

const PATH_MENTION =
  /(^|[^\w\-/`])(\/(?=[?\w-])(?:[\w-]+(?:\/[\w-]+)*\/?)?(?:[?#][^\s\0"'`<>，。、；：！？（）《》【】“”‘’「」『』]*)?)()/g
/** Punctuation after a path. It belongs to the sentence, not to the path. */
const SENTENCE_MARK = /[),.;]+(?![\w%/?&=#+~-])/

/** Marks mentions of the app's pages as code, which the chat then draws as buttons. */
export function wrapAppPathMentions(text: string, isStreaming = false): string {
  if (!text.includes('/')) return text
  const { fencedCode, inlineCode, link, address, tag } = REGIONS
  return rewriteOutside(text, [fencedCode, inlineCode, link, address, tag], (open) =>
    replaceMatches(open, findWithinMarks(open, PATH_MENTION), ({ start, from, to }) => {
      const before = open.slice(start, from)
      const found = open.slice(from, to)
      const path = found.split(SENTENCE_MARK, 1)[0]!
      // The path at the very end of a growing text may still grow, so it isn't marked yet.
      const mayGrow = isStreaming && to === open.length
      return mayGrow || !resolveAppLink(path) ? before + found : `${before}\`${path}\`${found.slice(path.length)}`
    }),
  )
}

/** If a link to a page of the app is in backticks, this removes the backticks, so that it works as a link. */
export function unwrapCodeAppLinks(text: string): string {
  if (!text.includes('`[')) return text
  return rewriteOutside(text, [REGIONS.fencedCode], (open) =>
    open.replace(/`(\[[^`\n]+\]\(\s*(\/[^)`\s]*)\s*\))`/g, (whole: string, link: string, path: string) =>
      resolveAppLink(path) ? link : whole,
    ),
  )
}
