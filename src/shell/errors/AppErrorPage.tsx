import type { ReactNode } from 'react'
import { Button } from '@/ui/form/Button'
import { StateNotice } from '@/ui/page/EmptyState'
import { FailureIcon } from '@/ui/page/LoadFailed'
import { MIN_FULL_HEIGHT, PageRoot } from '@/ui/page/PageRoot'
import { PageMissing } from './PageMissing'
import { RenderErrorCatcher, type ErrorViewProps } from './RenderErrorCatcher'

/** Shown instead of a page that has failed to render. */
export function AppErrorPage({ error, reset }: ErrorViewProps) {
  return (
    <PageRoot className={`items-center justify-center ${MIN_FULL_HEIGHT}`}>
      <StateNotice mark={<FailureIcon size={28} />} title="出错了" text={error.message} className="w-full max-w-md">
        <Button onClick={reset}>重试</Button>
      </StateNotice>
    </PageRoot>
  )
}

/**
 * The error boundary around the page of one route. Each route has its own, so the error disappears when the user opens
 * another page.
 */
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

/**
 * Whether the page failed because some of its code could not be loaded: the device is offline, or a new release has
 * replaced the files. The app has to be reloaded to try again.
 */
const isMissingCode = (error: Error) =>
  /dynamically imported module|importing a module script failed|unable to preload css/i.test(error.message)
