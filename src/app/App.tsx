import { Suspense } from 'react'
import { OnboardingGuard } from '@/onboarding/OnboardingGuard'
import { AppShell } from '@/shell/frame/AppShell'
import { PersistentTabLayout } from '@/shell/frame/PersistentTabLayout'
import { PAGE_PRELOADS, part } from './bindings/lazyParts'
import { Providers } from './Providers'
import { KEPT_TAB_PAGES, RoutePages } from './routes'
import { AfterFirstPage } from './startup/AfterFirstPage'

const MobileSidebar = part(() => import('@/shell/drawer/MobileSidebar'), 'MobileSidebar')

export function App() {
  return (
    <Providers>
      <OnboardingGuard>
        <AppShell>
          <PersistentTabLayout pages={KEPT_TAB_PAGES} preloads={PAGE_PRELOADS}>
            <RoutePages />
          </PersistentTabLayout>
        </AppShell>
        <AfterFirstPage>
          <Suspense>
            <MobileSidebar />
          </Suspense>
        </AfterFirstPage>
      </OnboardingGuard>
    </Providers>
  )
}
