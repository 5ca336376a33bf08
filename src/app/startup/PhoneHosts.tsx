import { Suspense } from 'react'
import { isNativeApp } from '@/core/platform/platform'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'

// Loaded at once, because `HotUpdateHost` has to confirm that a new release works. Without this confirmation, the phone
// soon returns to the previous release.
const hosts = isNativeApp()
  ? [
      lazyWithFallback(async () => (await import('@/shell/updates/HotUpdateHost')).HotUpdateHost),
      lazyWithFallback(async () => (await import('@/shell/updates/ApkUpdateHost')).ApkUpdateHost),
      lazyWithFallback(async () => (await import('./PushBootstrap')).PushBootstrap),
    ]
  : []

/** Updates and push messages of the phone app. Browsers always load the newest release and get no push messages. */
export const PhoneHosts = () => (
  <Suspense>
    {hosts.map((Host, at) => (
      <Host key={at} />
    ))}
  </Suspense>
)
