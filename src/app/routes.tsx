import { Suspense, useEffect, type ComponentType, type ReactNode } from 'react'
import { Route, Switch } from 'wouter'
import { PRIVACY_POLICY_URL, USER_AGREEMENT_URL } from '@/auth/login/legalPages'
import { appRouter } from '@/core/navigation/appRouter'
import { mapChatRoute, resolveLegacyRoute } from '@/core/navigation/chatLinks'
import { appRouteTable } from '@/core/pages/appRouteTable'
import { isSkillsRoute, isSystemRoute } from '@/core/pages/featureFlags'
import { normalizeRoutePath } from '@/core/pages/routePath'
import { SkillRouteGuard } from '@/growth/skills/SkillRouteGuard'
import { SettingsCenterShell } from '@/settings/center/SettingsCenterShell'
import { RouteErrorBoundary } from '@/shell/errors/AppErrorPage'
import { lazyPage } from '@/shell/errors/lazyPage'
import { PageSpinner, type KeptTabPage } from '@/shell/frame/PersistentTabLayout'
import { SkillsRouteGuard, SystemRouteGuard } from '@/shell/navigation/SystemRouteGuard'
import { ChatPageSkeleton } from '@/ui/page/ChatPageSkeleton'
import { FEATURES } from './bindings/features'
import { page, PAGE_PRELOADS } from './bindings/lazyParts'
import { UnknownPage } from './UnknownPage'

const Home = lazyPage(async () => (await import('@/home/HomePage')).HomePage)
export const preloadHome = Home.preload
PAGE_PRELOADS.push(preloadHome)

const featurePages: Partial<Record<string, ComponentType>> = Object.assign({}, ...FEATURES.map(({ pages }) => pages))

const tabPage = (route: string): ComponentType => featurePages[route] ?? UnknownPage
const Memory = tabPage('/notes')

/** The pages of the main tabs. They stay mounted, so that each is as the user left it. */
const TAB_PAGES: readonly KeptTabPage[] = [
  {
    route: '/',
    key: 'home',
    Page: Home.Page,
    fallback: <ChatPageSkeleton />,
    whileSessionLoads: <ChatPageSkeleton />,
  },
  { route: '/notes', key: 'memory', Page: Memory, whileSessionLoads: <Memory /> },
  { route: '/goals', key: 'goals', Page: tabPage('/goals') },
  { route: '/profile/graph', key: 'graph', Page: tabPage('/profile/graph') },
  { route: '/custom', key: 'custom', Page: tabPage('/custom') },
  { route: '/diaries', key: 'diaries', Page: tabPage('/diaries') },
  // A tab with the component kit, to test that open overlays close when the user leaves the tab.
  ...(import.meta.env.DEV
    ? [{ route: '/dev/kit-tab', key: 'kit', Page: page(() => import('@/ui/kit/KitPage'), 'KitPage') }]
    : []),
]

/**
 * Each tab has its own error boundary. Otherwise an error in one tab would remove the others, with the text that the
 * user entered there.
 */
export const KEPT_TAB_PAGES: readonly KeptTabPage[] = TAB_PAGES.map(({ Page, ...tab }) => ({
  ...tab,
  Page: () => (
    <RouteErrorBoundary>
      <Page />
    </RouteErrorBoundary>
  ),
}))

export const PAGES: Partial<Record<string, ComponentType>> = {
  '/login': page(() => import('@/auth/login/LoginPage'), 'LoginPage'),
  '/bind-phone': page(() => import('@/auth/binding/BindPhonePage'), 'BindPhonePage'),
  '/auth/wechat/callback': page(() => import('@/auth/wechat/WechatCallbackPage'), 'WechatCallbackPage'),
  '/profile/security/wechat-callback': page(
    () => import('@/auth/wechat/WechatBindCallbackPage'),
    'WechatBindCallbackPage',
  ),
  '/chat': MovedPage,
  '/scheduled-tasks': MovedPage,
  '/agreement': () => <LegalPage href={USER_AGREEMENT_URL} />,
  '/privacy': () => <LegalPage href={PRIVACY_POLICY_URL} />,
  ...(import.meta.env.DEV && { '/dev/kit': page(() => import('@/ui/kit/KitPage'), 'KitPage') }),
  ...featurePages,
}

/** Redirects from old URLs of content that has moved to another page. */
function MovedPage() {
  useEffect(() => {
    const { pathname, search, hash } = window.location
    const isChat = normalizeRoutePath(pathname) === '/chat'
    appRouter.replace(
      isChat ? mapChatRoute(pathname + search + hash) : resolveLegacyRoute(normalizeRoutePath(pathname)),
    )
  }, [])
  return null
}

/** The legal texts are on the operator's website. */
function LegalPage({ href }: { href: string }) {
  useEffect(() => window.location.replace(href), [href])
  return null
}

/**
 * Some pages may be missing in this build, and others are locked until the user has made progress. The guards then
 * replace the page.
 */
function guarded(route: string, content: ReactNode) {
  if (isSystemRoute(route)) return <SystemRouteGuard>{content}</SystemRouteGuard>
  if (isSkillsRoute(route)) return <SkillsRouteGuard>{content}</SkillsRouteGuard>
  return <SkillRouteGuard>{content}</SkillRouteGuard>
}

/** Converts the route for all pages of a plug-in into the syntax of the router. */
const toPattern = (route: string) => route.replace('[plugin]/[[...slug]]', ':plugin/*?')

const ROUTES = [...new Set([...Object.keys(appRouteTable), ...Object.keys(PAGES)])]

export function RoutePages() {
  return (
    <SettingsCenterShell>
      <Suspense fallback={<PageSpinner />}>
        <Switch>
          {ROUTES.map((route) => {
            const Page = PAGES[route] ?? UnknownPage
            return (
              <Route key={route} path={toPattern(route)}>
                <RouteErrorBoundary>{guarded(route, <Page />)}</RouteErrorBoundary>
              </Route>
            )
          })}
          <Route>
            <UnknownPage />
          </Route>
        </Switch>
      </Suspense>
    </SettingsCenterShell>
  )
}
