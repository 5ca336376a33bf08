import { lazy, Suspense } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'

const pageLoaded = () =>
  document.readyState === 'complete'
    ? undefined
    : new Promise((resolve) => window.addEventListener('load', resolve, { once: true }))

/** Nothing has to float before the first page stands, and no page falls when nothing can. */
const FloatingHosts = lazy(async () => {
  await pageLoaded()
  try {
    return { default: (await import('./FloatingHosts')).FloatingHosts }
  } catch (failure) {
    appLogger.warn('[FloatingPills] 组件加载失败', { error: failureText(failure) })
    return { default: () => null }
  }
})

export const FloatingPills = () => (
  <Suspense>
    <FloatingHosts />
  </Suspense>
)
