import { lazy, Suspense } from 'react'
import { isNativeApp } from '@/core/platform/platform'

// Other apps share with the phone app only.
const ShareInbox = isNativeApp()
  ? lazy(async () => ({ default: (await import('./ShareInbox')).ShareInbox }))
  : () => null

export const ShareInboxImporter = () => (
  <Suspense>
    <ShareInbox />
  </Suspense>
)
