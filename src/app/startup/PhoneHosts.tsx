import { Suspense } from 'react'
import { isNativeApp } from '@/core/platform/platform'
import { lazyOrElse } from '@/ui/page/lazyOrElse'

// Asked for with the app's own code: the phone returns to the last release when the new one doesn't report in time.
const hosts = isNativeApp()
  ? [
      lazyOrElse(async () => (await import('@/shell/updates/HotUpdateHost')).HotUpdateHost),
      lazyOrElse(async () => (await import('@/shell/updates/ApkUpdateHost')).ApkUpdateHost),
      lazyOrElse(async () => (await import('./PushBootstrap')).PushBootstrap),
    ]
  : []

/** Browsers always have the newest release, and are not pushed to. */
export const PhoneHosts = () => (
  <Suspense>
    {hosts.map((Host, at) => (
      <Host key={at} />
    ))}
  </Suspense>
)
