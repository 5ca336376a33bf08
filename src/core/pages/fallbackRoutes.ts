import { normalizeRoutePath } from './routePath'

/** Where "back" leads from a page that was opened directly. The first pattern that matches the path is used. */
export const BACK_FALLBACK_ROUTES: readonly (readonly [RegExp, string])[] = [
  [/^\/notes\/stream$/, '/notes'],
  [/^\/diary-detail$/, '/diaries'],
  [/^\/create-diary$/, '/diaries'],
  [/^\/goal-detail$/, '/goals?seg=goals'],
  [/^\/create-goal$/, '/goals?seg=goals'],
  [/^\/finance\/(create|detail|statistics)$/, '/finance'],
  [/^\/group-chat$/, '/groups'],
  [/^\/groups\/join\/?$/, '/groups'],
  [/^\/tasks\/detail$/, '/tasks'],
  [/^\/(cloud-pc|project-conversation\/new)$/, '/goals?seg=tasks&taskview=projects'],
  [/^\/workout\/(editor|play|clip|share)$/, '/workout'],
  [/^\/(workout|mindfulness|focus)$/, '/goals?seg=todos'],
  [/^\/map$/, '/notes?seg=assets'],
  [/^\/(health|skills)$/, '/profile'],
  [/^\/system\/.+$/, '/system'],
  [/^\/profile\/.+$/, '/profile'],
  [/^\/pages$/, '/pages/list'],
  [/^\/pages\/list$/, '/drive'],
  [/^\/star-detail$/, '/star-network'],
  [/^\/star-network$/, '/profile'],
  [/^\/explore-stars$/, '/profile'],
  [/^\/audio-player$/, '/audio'],
]

export function fallbackRouteFor(path: string): string {
  const current = normalizeRoutePath(path)
  const row = BACK_FALLBACK_ROUTES.find(([pattern]) => pattern.test(current))
  // From other pages of a plug-in, "back" leads to its start page.
  return row?.[1] ?? /^(\/p\/[^/]+)\/.+$/.exec(current)?.[1] ?? '/'
}
