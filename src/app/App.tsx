import { OnboardingGuard } from '@/onboarding/OnboardingGuard'
import { MobileSidebar } from '@/shell/drawer/MobileSidebar'
import { AppShell } from '@/shell/frame/AppShell'
import { PersistentTabLayout } from '@/shell/frame/PersistentTabLayout'
import { PAGE_PRELOADS } from './bindings/lazyParts'
import { Providers } from './Providers'
import { KEPT_TAB_PAGES, RoutePages } from './routes'

export function App() {
  return (
    <Providers>
      <OnboardingGuard>
        <AppShell>
          <PersistentTabLayout pages={KEPT_TAB_PAGES} preloads={PAGE_PRELOADS}>
            <RoutePages />
          </PersistentTabLayout>
        </AppShell>
        <MobileSidebar />
      </OnboardingGuard>
    </Providers>
  )
}
