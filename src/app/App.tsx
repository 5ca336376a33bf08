import { Suspense } from 'react'
import { AppShell } from '@/shell/frame/AppShell'
import { PersistentTabLayout, PageSpinner } from '@/shell/frame/PersistentTabLayout'
import { SessionGate } from '@/shell/onboarding/SessionGate'
import { Providers } from './Providers'
import { KEPT_TAB_PAGES, RoutePages } from './routes'

export function App() {
  return (
    <Providers>
      <SessionGate>
        <AppShell>
          <PersistentTabLayout pages={KEPT_TAB_PAGES}>
            <Suspense fallback={<PageSpinner />}>
              <RoutePages />
            </Suspense>
          </PersistentTabLayout>
        </AppShell>
      </SessionGate>
    </Providers>
  )
}
