import { Suspense } from 'react'
import { isNativeApp } from '@/core/platform/platform'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'

// Only the phone app can receive what other apps share.
const ShareInbox = isNativeApp() ? lazyWithFallback(async () => (await import('./ShareInbox')).ShareInbox) : () => null

export const ShareInboxImporter = () => (
  <Suspense>
    <ShareInbox />
  </Suspense>
)
