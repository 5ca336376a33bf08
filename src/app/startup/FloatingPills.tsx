import { Suspense } from 'react'
import { lazyOrElse } from '@/ui/page/lazyOrElse'

const pageLoaded = () =>
  document.readyState === 'complete'
    ? undefined
    : new Promise((resolve) => window.addEventListener('load', resolve, { once: true }))

/** Loaded after the first page, because nothing floats before. */
const FloatingHosts = lazyOrElse(async () => {
  await pageLoaded()
  return (await import('./FloatingHosts')).FloatingHosts
})

export const FloatingPills = () => (
  <Suspense>
    <FloatingHosts />
  </Suspense>
)
