import { Suspense } from 'react'
import { isNativeApp } from '@/core/platform/platform'
import { lazyOrElse } from '@/ui/page/lazyOrElse'

// Other apps share with the phone app only.
const ShareInbox = isNativeApp() ? lazyOrElse(async () => (await import('./ShareInbox')).ShareInbox) : () => null

export const ShareInboxImporter = () => (
  <Suspense>
    <ShareInbox />
  </Suspense>
)
