import type { ReactNode } from 'react'
import { AuthProvider } from '@/auth/AuthProvider'
import { useAuth } from '@/auth/useAuth'
import { ErrorBoundary } from '@/shell/errors/ErrorBoundary'
import { AssistantCountProvider } from '@/shell/navigation/assistantCount'
import { PageVisitProvider } from '@/shell/navigation/PageVisitProvider'
import { CommandPaletteGate } from '@/shell/palette/CommandPaletteHost'
import { AppToaster } from './AppToaster'

/** Everything that stands around the pages, in the order in which it starts. */
export function Providers({ children }: { children: ReactNode }) {
  return (
    <ErrorBoundary>
      <AuthProvider>
        <AssistantCountProvider>
          <PageVisits>{children}</PageVisits>
        </AssistantCountProvider>
        <CommandPaletteGate />
        <AppToaster />
      </AuthProvider>
    </ErrorBoundary>
  )
}

function PageVisits({ children }: { children: ReactNode }) {
  const { isAuthenticated, isLoading, token, user } = useAuth()
  const userId = isAuthenticated && !isLoading && token ? user?.id : undefined
  return (
    <PageVisitProvider userId={userId} token={token}>
      {children}
    </PageVisitProvider>
  )
}
