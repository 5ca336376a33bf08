import type { ReactNode } from 'react'
import { Button } from '@/ui/form/Button'
import { StateNotice } from '@/ui/page/EmptyState'
import { FailureMark } from '@/ui/page/LoadFailed'
import { AT_LEAST_FULL_HEIGHT, PageRoot } from '@/ui/page/PageRoot'
import { PageMissing } from './PageMissing'
import { RenderErrorCatcher, type ErrorViewProps } from './RenderErrorCatcher'

/** In place of a page that failed to draw. */
export function AppErrorPage({ error, reset }: ErrorViewProps) {
  return (
    <PageRoot className={`items-center justify-center ${AT_LEAST_FULL_HEIGHT}`}>
      <StateNotice mark={<FailureMark size={28} />} title="出错了" text={error.message} className="w-full max-w-md">
        <Button onClick={reset}>重试</Button>
      </StateNotice>
    </PageRoot>
  )
}

/** Around the page of one route. It goes with the route, so another page starts without the error. */
export function RouteErrorBoundary({ children }: { children: ReactNode }) {
  return (
    <RenderErrorCatcher
      fallback={({ error, reset }) =>
        isMissingCode(error) ? (
          <PageMissing onRetry={() => window.location.reload()} />
        ) : (
          <AppErrorPage error={error} reset={reset} />
        )
      }
    >
      {children}
    </RenderErrorCatcher>
  )
}

/** A part of a page whose code did not arrive (no network, or a newer release) stays failed for this run of the app. */
const isMissingCode = (error: Error) =>
  /dynamically imported module|importing a module script failed|unable to preload css/i.test(error.message)
