import { Suspense } from 'react'
import { OnboardingGuard } from '@/onboarding/OnboardingGuard'
import { MobileSidebar } from '@/shell/drawer/MobileSidebar'
import { AppShell } from '@/shell/frame/AppShell'
import { PersistentTabLayout, PageSpinner } from '@/shell/frame/PersistentTabLayout'
import { Providers } from './Providers'
import { KEPT_TAB_PAGES, RoutePages } from './routes'

export function App() {
  return (
    <Providers>
      <OnboardingGuard>
        <AppShell>
          <PersistentTabLayout pages={KEPT_TAB_PAGES}>
            <Suspense fallback={<PageSpinner />}>
              <RoutePages />
            </Suspense>
          </PersistentTabLayout>
        </AppShell>
        <MobileSidebar />
      </OnboardingGuard>
    </Providers>
  )
}
