import { keyValueStore } from '@/core/storage/keyValueStore'

const RECENT_ROUTES_KEY = 'velmorine:pc-recent-routes'
const MAX_RECENT = 8

export function readRecentRoutes(): string[] {
  try {
    const stored: unknown = JSON.parse(keyValueStore.read(RECENT_ROUTES_KEY) ?? '')
    if (!Array.isArray(stored)) return []
    return stored
      .filter((route): route is string => typeof route === 'string' && route.startsWith('/'))
      .slice(0, MAX_RECENT)
  } catch {
    return []
  }
}

/** Adds a route to the beginning of the list. */
export function pushRecentRoute(href: string): string[] {
  const routes = [...new Set([href, ...readRecentRoutes()])].slice(0, MAX_RECENT)
  keyValueStore.write(RECENT_ROUTES_KEY, JSON.stringify(routes))
  return routes
}

/** Called when the user signs out: the next user must not see which pages were opened. */
export const forgetRecentRoutes = (): void => keyValueStore.remove(RECENT_ROUTES_KEY)
