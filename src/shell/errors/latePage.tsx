import { lazy, useState, type ComponentType } from 'react'
import { hasNewRelease } from '@/core/link/newRelease'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { PageMissing } from './PageMissing'

export interface LatePage {
  Page: ComponentType
  /** Brings the page's code ahead of use. */
  preload: () => Promise<unknown>
}

/** A page whose code comes when it is first opened. Until it can come, the page says so in its own place. */
export function latePage(load: () => Promise<ComponentType>): LatePage {
  let Arrived: ComponentType | undefined
  const fetchPage = async () => (Arrived ??= await load())

  function ArrivedOrMissing() {
    const [Shown, setShown] = useState(() => Arrived)
    const [hasFailedAgain, setHasFailedAgain] = useState(false)
    const ask = async () => {
      const Page = await fetchPage()
      setShown(() => Page)
    }
    const retry = async () => {
      // Some browsers remember for the whole run that a file did not arrive; and a new release has other files.
      if (hasFailedAgain) return window.location.reload()
      try {
        await ask()
      } catch {
        if (await hasNewRelease().catch(() => false)) return window.location.reload()
        setHasFailedAgain(true)
      }
    }
    return Shown ? <Shown /> : <PageMissing ask={ask} onRetry={() => void retry()} />
  }

  const Late = lazy(async () => {
    await fetchPage().catch((failure: unknown) => appLogger.warn('[App] 页面加载失败', { error: failureText(failure) }))
    return { default: ArrivedOrMissing }
  })
  /** Code that came ahead of use shows at once. React would draw the fallback first, and keep it for 300 ms. */
  function Page() {
    const [Ready] = useState(() => Arrived)
    return Ready ? <Ready /> : <Late />
  }
  return { Page, preload: fetchPage }
}
