import { lazy, useState, type ComponentType } from 'react'
import { hasNewRelease } from '@/core/link/newRelease'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { PageMissing } from './PageMissing'

export interface LazyPage {
  Page: ComponentType
  /** Loads the page's code before the page is opened. */
  preload: () => Promise<unknown>
}

/**
 * A page whose code is loaded when it is first opened. If loading fails, a notice is shown in its place until it
 * succeeds.
 */
export function lazyPage(load: () => Promise<ComponentType>): LazyPage {
  let Loaded: ComponentType | undefined
  const fetchPage = async () => (Loaded ??= await load())

  function LoadedOrMissing() {
    const [Shown, setShown] = useState(() => Loaded)
    const [hasFailedAgain, setHasFailedAgain] = useState(false)
    const showLoaded = async () => {
      const Page = await fetchPage()
      setShown(() => Page)
    }
    const retry = async () => {
      // After a failed load some browsers never request the same file again until the app is reloaded. A new release
      // also has other files. So the second retry reloads the app.
      if (hasFailedAgain) return window.location.reload()
      try {
        await showLoaded()
      } catch {
        if (await hasNewRelease().catch(() => false)) return window.location.reload()
        setHasFailedAgain(true)
      }
    }
    return Shown ? <Shown /> : <PageMissing load={showLoaded} onRetry={() => void retry()} />
  }

  const Late = lazy(async () => {
    await fetchPage().catch((failure: unknown) => appLogger.warn('[App] 页面加载失败', { error: failureText(failure) }))
    return { default: LoadedOrMissing }
  })
  /**
   * A page whose code is already loaded is rendered at once. `lazy` would show the fallback first, and keep it for 300
   * ms.
   */
  function Page() {
    const [Ready] = useState(() => Loaded)
    return Ready ? <Ready /> : <Late />
  }
  return { Page, preload: fetchPage }
}
