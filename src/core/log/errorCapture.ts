import type { LogMetadata } from './appLogger'
import { failureText } from './networkFailures'

interface ErrorLog {
  error(message: string, metadata: LogMetadata): void
}

const WATCHED_TAGS = ['IMG', 'VIDEO', 'AUDIO', 'SOURCE', 'SCRIPT', 'LINK', 'IFRAME']
const MAX_RESOURCE_REPORTS = 50

/** Reports what no code caught: errors, rejected promises, and pictures or scripts that did not load. */
export function installErrorCapture(log: ErrorLog): void {
  if (typeof window === 'undefined') return
  const reported = new Set<string>()

  window.addEventListener('error', (event) => {
    if (event.target instanceof Element) return
    log.error('Uncaught Error', {
      message: String(event.message),
      source: event.filename,
      lineno: event.lineno,
      colno: event.colno,
      stack: (event.error as Error | undefined)?.stack,
      route: (location.pathname + location.search).slice(0, 200),
    })
  })

  // A failed load does not bubble; it can only be met on its way down.
  const onResourceError = ({ target }: Event): void => {
    // Without a link nothing can load, which is no fault.
    if (!navigator.onLine) return
    if (!(target instanceof HTMLElement) || !WATCHED_TAGS.includes(target.tagName.toUpperCase())) return
    // Firefox says so of preloads that it only leaves out. Where the file is missing, its own element fails too.
    if (target instanceof HTMLLinkElement && target.rel.includes('preload')) return
    const { currentSrc, src, href } = target as Partial<HTMLImageElement & HTMLLinkElement>
    const url = currentSrc || src || href
    const key = `${target.tagName} ${url}`
    if (!url || reported.has(key) || reported.size >= MAX_RESOURCE_REPORTS) return
    reported.add(key)
    const parent = target.parentElement
    log.error('[Resource] 资源加载失败', {
      tag: target.tagName,
      url,
      parent: parent ? parent.tagName.toLowerCase() + (parent.getAttribute('class') ?? '').trim().slice(0, 60) : '',
      html: target.outerHTML.slice(0, 200),
    })
  }
  window.addEventListener('error', onResourceError, true)

  window.onunhandledrejection = ({ reason }) =>
    log.error('Unhandled Promise Rejection', { reason: failureText(reason) })
}
