import type { LogMetadata } from './appLogger'
import { failureText } from './networkFailures'

interface ErrorLog {
  error(message: string, metadata: LogMetadata): void
}

const WATCHED_TAGS = ['IMG', 'VIDEO', 'AUDIO', 'SOURCE', 'SCRIPT', 'LINK', 'IFRAME']
const MAX_RESOURCE_REPORTS = 50

/** Logs uncaught errors, unhandled promise rejections, and files such as pictures that could not be loaded. */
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

  // The `error` event of a file doesn't bubble, so it has to be handled in the capture phase.
  const onResourceError = ({ target }: Event): void => {
    // Offline nothing can be loaded, which is not an error.
    if (!navigator.onLine) return
    if (!(target instanceof HTMLElement) || !WATCHED_TAGS.includes(target.tagName.toUpperCase())) return
    // Errors of preloads are ignored: Firefox also reports preloads that it has only skipped. If a file is really
    // missing, the element that uses it reports an error, too.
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
