import { Suspense } from 'react'
import { isNativeApp } from '@/core/platform/platform'
import { lazyOrElse } from '@/ui/page/lazyOrElse'

// Only the phone app can receive what other apps share.
const ShareInbox = isNativeApp() ? lazyOrElse(async () => (await import('./ShareInbox')).ShareInbox) : () => null

export const ShareInboxImporter = () => (
  <Suspense>
    <ShareInbox />
  </Suspense>
)
