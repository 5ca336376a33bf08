import { lazy, Suspense } from 'react'

const pageLoaded = () =>
  document.readyState === 'complete'
    ? undefined
    : new Promise((resolve) => window.addEventListener('load', resolve, { once: true }))

/** Nothing has to float before the first page stands. */
const FloatingHosts = lazy(async () => {
  await pageLoaded()
  return { default: (await import('./FloatingHosts')).FloatingHosts }
})

export const FloatingPills = () => (
  <Suspense>
    <FloatingHosts />
  </Suspense>
)
