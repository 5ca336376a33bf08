import type { ReactNode } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { Button } from '@/ui/form/Button'
import { RenderErrorCatcher } from './RenderErrorCatcher'

/**
 * The error boundary around the whole shell. After an error outside of a page, the user can reload the app instead of
 * seeing a blank window.
 */
export function ErrorBoundary({ children }: { children: ReactNode }) {
  return (
    <RenderErrorCatcher onCatch={logFailure} fallback={({ error }) => <BrokenShellPage message={error.message} />}>
      {children}
    </RenderErrorCatcher>
  )
}

const logFailure = (error: Error, componentStack: string) =>
  appLogger.error('[ErrorBoundary] 渲染异常，已兜底展示错误页', { error: String(error), componentStack })

const BrokenShellPage = ({ message }: { message: string }) => (
  <div
    role="alert"
    className="fixed inset-0 grid place-content-center justify-items-center gap-1.5 bg-background px-8 text-center"
  >
    <h1 className="text-lg font-semibold">页面出了点问题</h1>
    <p className="max-w-md text-sm wrap-anywhere text-muted-foreground">{message || '未知错误'}</p>
    <Button className="mt-4 rounded-full" onClick={() => window.location.reload()}>
      重新加载
    </Button>
  </div>
)
