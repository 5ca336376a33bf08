import { lazy, Suspense, useEffect, type ComponentType, type ReactNode } from 'react'
import { Route, Switch } from 'wouter'
import { appRouter } from '@/core/navigation/appRouter'
import { mapChatRoute } from '@/core/navigation/chatLinks'
import { appRouteTable } from '@/core/pages/appRouteTable'
import { SettingsCenterShell } from '@/settings/center/SettingsCenterShell'
import { RouteErrorBoundary } from '@/shell/errors/AppErrorPage'
import { PageSpinner, type KeptTabPage } from '@/shell/frame/PersistentTabLayout'
import { SystemRouteGuard } from '@/shell/navigation/SystemRouteGuard'
import { ChatPageSkeleton } from '@/ui/page/ChatPageSkeleton'
import { UnderConstructionPage } from './UnderConstructionPage'

/** A page whose code comes when it is first opened; the default export's place takes its name. */
const page = <Name extends string>(load: () => Promise<Record<Name, ComponentType>>, name: Name) =>
  lazy(async () => ({ default: (await load())[name] }))

const loadHome = () => import('@/home/HomePage')

/** The main pages stay as the user left them. Those below are drawn within a frame of their own. */
const TAB_PAGES: readonly KeptTabPage[] = [
  {
    route: '/',
    key: 'home',
    Page: page(loadHome, 'HomePage'),
    fallback: <ChatPageSkeleton />,
    whileSessionLoads: <ChatPageSkeleton />,
  },
  { route: '/notes', key: 'memory', Page: () => <UnderConstructionPage path="/notes" />, whileSessionLoads: null },
  { route: '/goals', key: 'goals', Page: () => <UnderConstructionPage path="/goals" /> },
  { route: '/profile/graph', key: 'graph', Page: () => <UnderConstructionPage path="/profile/graph" /> },
  { route: '/custom', key: 'custom', Page: () => <UnderConstructionPage path="/custom" /> },
  { route: '/diaries', key: 'diaries', Page: () => <UnderConstructionPage path="/diaries" /> },
]

/** One that breaks leaves the others, and what was written in them, alone. */
export const KEPT_TAB_PAGES: readonly KeptTabPage[] = TAB_PAGES.map(({ Page, ...tab }) => ({
  ...tab,
  Page: () => (
    <RouteErrorBoundary>
      <Page />
    </RouteErrorBoundary>
  ),
}))

/** The pages that stand. What the route table names beside them is still to come. */
const PAGES: Partial<Record<string, ComponentType>> = {
  '/login': page(() => import('@/auth/login/LoginPage'), 'LoginPage'),
  '/bind-phone': page(() => import('@/auth/binding/BindPhonePage'), 'BindPhonePage'),
  '/auth/wechat/callback': page(() => import('@/auth/wechat/WechatCallbackPage'), 'WechatCallbackPage'),
  '/profile/security/wechat-callback': page(
    () => import('@/auth/wechat/WechatBindCallbackPage'),
    'WechatBindCallbackPage',
  ),
  '/chat': ChatRouteRedirect,
  '/profile': page(() => import('@/settings/profile/ProfilePage'), 'ProfilePage'),
  '/profile/security': page(() => import('@/settings/security/ProfileSecurityPage'), 'ProfileSecurityPage'),
  '/profile/nav-layout': page(() => import('@/settings/navigation/NavLayoutSettingsPage'), 'NavLayoutSettingsPage'),
  '/profile/theme': page(() => import('@/settings/theme/ThemePage'), 'ThemePage'),
  ...(import.meta.env.DEV && { '/dev/kit': page(() => import('@/ui/kit/KitPage'), 'KitPage') }),
}

/** An earlier address of the home page's chat. */
function ChatRouteRedirect() {
  useEffect(() => {
    const { pathname, search, hash } = window.location
    appRouter.replace(mapChatRoute(pathname + search + hash))
  }, [])
  return null
}

const guarded = (route: string, content: ReactNode) =>
  route.startsWith('/system') ? <SystemRouteGuard>{content}</SystemRouteGuard> : content

/** "/p/[plugin]/[[...slug]]" stands for every page of a plug-in. */
const toPattern = (route: string) => route.replace('[plugin]/[[...slug]]', ':plugin/*?')

const ROUTES = [...new Set([...Object.keys(appRouteTable), ...Object.keys(PAGES)])]

export function RoutePages() {
  return (
    <SettingsCenterShell>
      <Suspense fallback={<PageSpinner />}>
        <Switch>
          {ROUTES.map((route) => {
            const Page = PAGES[route] ?? UnderConstructionPage
            return (
              <Route key={route} path={toPattern(route)}>
                <RouteErrorBoundary>{guarded(route, <Page />)}</RouteErrorBoundary>
              </Route>
            )
          })}
          <Route>
            <UnderConstructionPage />
          </Route>
        </Switch>
      </Suspense>
    </SettingsCenterShell>
  )
}
