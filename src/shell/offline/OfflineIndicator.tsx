import { useEffect } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import { cn } from '@/ui/cn'
import { useInlineOfflineBannerVisible, useRegisterInlineOfflineBanner } from './inlineOfflineBanners'
import { useOfflineStatusBanner, type OfflineBannerState } from './useOfflineStatusBanner'

interface OfflineIndicatorProps {
  state: OfflineBannerState
  className?: string
  testId?: string
}

const TONES = { conflict: 'bg-strip-conflict', degraded: 'bg-strip-degraded', offline: 'bg-strip-offline' }

/** A one-line strip with the connection status. */
export function OfflineIndicator({ state, className, testId = 'offline-indicator' }: OfflineIndicatorProps) {
  const { tone, text, href } = state
  const look = cn('block h-6 w-full truncate px-3 text-center text-xs leading-6 text-strip', TONES[tone], className)
  return (
    <div role="status" data-testid={testId}>
      {href ? (
        <button type="button" className={look} onClick={() => appRouter.push(href)}>
          {text}
        </button>
      ) : (
        <p className={look}>{text}</p>
      )}
    </div>
  )
}

/** The connection status in the header of a page. */
export function PageOfflineIndicator({ className, testId = 'page-offline-indicator' }: Partial<OfflineIndicatorProps>) {
  const state = useOfflineStatusBanner()
  useRegisterInlineOfflineBanner(state !== undefined)
  if (!state) return null
  return <OfflineIndicator state={state} className={cn('border-t border-border', className)} testId={testId} />
}

/** The connection status above the whole app. Hidden while a page shows it in its own header. */
export function GlobalOfflineIndicator() {
  const state = useOfflineStatusBanner()
  const isShown = !useInlineOfflineBannerVisible() && state !== undefined
  useEffect(() => {
    if (!isShown) return
    document.documentElement.setAttribute('data-offline-strip', '')
    return () => document.documentElement.removeAttribute('data-offline-strip')
  }, [isShown])
  if (!isShown) return null
  return (
    <div className="fixed inset-x-0 top-safe-top z-offline">
      <OfflineIndicator state={state} />
    </div>
  )
}
