import { Suspense } from 'react'
import { lazyWithFallback } from '@/ui/page/lazyWithFallback'

const pageLoaded = () =>
  document.readyState === 'complete'
    ? undefined
    : new Promise((resolve) => window.addEventListener('load', resolve, { once: true }))

/** Loaded after the first page, so that it doesn't delay that page. */
const FloatingHosts = lazyWithFallback(async () => {
  await pageLoaded()
  return (await import('./FloatingHosts')).FloatingHosts
})

export const FloatingPills = () => (
  <Suspense>
    <FloatingHosts />
  </Suspense>
)
