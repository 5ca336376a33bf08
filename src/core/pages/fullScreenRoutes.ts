import { normalizeRoutePath } from './routePath'

const FULL_SCREEN_ROUTES = new Set([
  '/login',
  '/call',
  '/audio-player',
  '/pages',
  '/browser',
  '/image-search',
  '/private',
  '/workout/play',
  '/workout/clip',
  '/share/message',
  '/profile/security/wechat-callback',
])

/** Whether a page fills the window, without sidebar, tab bar, command palette and detail pane. */
export function isFullScreenRoute(path: string | null | undefined): boolean {
  const route = normalizeRoutePath(path)
  return FULL_SCREEN_ROUTES.has(route) || route.startsWith('/auth/')
}
