import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { API_BASE_URL } from '@/core/platform/apiHost'

const WIDTH = 400
const MAX_HEIGHT = 667
const LOAD_TIMEOUT_MS = 8000
/**
 * How many elements of a page are drawn. The first screen never has more, and drawing a whole long page would block the
 * app.
 */
const MAX_ELEMENTS = 1000
// `base-uri` allows the `<base>` that the drawing library adds to its copy of the page. `img-src` also names the app's
// server, because `https:` doesn't allow pictures from a server on the user's own computer.
const POLICY = `default-src 'none'; base-uri blob:; form-action 'none'; img-src https: data: blob: ${new URL(API_BASE_URL, document.baseURI).origin}; style-src 'unsafe-inline' https:; font-src https: data:`

/**
 * Removes everything that runs code, loads other pages or redirects. The page is drawn in a frame with the app's own
 * origin, where foreign code could read the user's data.
 */
export function sanitizePageForPicture(html: string): string {
  const page = new DOMParser().parseFromString(html, 'text/html')
  page
    .querySelectorAll('script, iframe, frame, object, embed, base, template, meta[http-equiv]')
    .forEach((element) => element.remove())
  const last = page.body.querySelectorAll('*')[MAX_ELEMENTS - 1]
  last?.replaceChildren()
  for (let node = last; node && node !== page.body; node = node.parentElement ?? undefined)
    while (node.nextSibling) node.nextSibling.remove()
  for (const element of page.querySelectorAll('*'))
    for (const { name } of Array.from(element.attributes)) if (/^on/i.test(name)) element.removeAttribute(name)
  const policy = page.createElement('meta')
  policy.httpEquiv = 'Content-Security-Policy'
  policy.content = POLICY
  page.head.prepend(policy)
  return `<!doctype html>${page.documentElement.outerHTML}`
}

let lastCapture: Promise<unknown> = Promise.resolve()

/** Makes a small picture of a page in a hidden frame, one page at a time. Resolves with null on a failure. */
export function captureWebPageScreenshot(html: string): Promise<Blob | null> {
  const capture = lastCapture.then(() => takePicture(html))
  lastCapture = capture
  return capture
}

async function takePicture(html: string): Promise<Blob | null> {
  const url = URL.createObjectURL(new Blob([sanitizePageForPicture(html)], { type: 'text/html;charset=utf-8' }))
  const frame = document.createElement('iframe')
  frame.setAttribute('sandbox', 'allow-same-origin')
  frame.referrerPolicy = 'no-referrer'
  frame.ariaHidden = 'true'
  frame.tabIndex = -1
  Object.assign(frame.style, {
    position: 'fixed',
    left: '-10000px',
    top: '0',
    width: `${WIDTH}px`,
    height: `${MAX_HEIGHT}px`,
    border: '0',
    visibility: 'hidden',
    pointerEvents: 'none',
  })
  try {
    await loadFrame(frame, url)
    const root = frame.contentDocument?.documentElement
    if (!root) return null
    const { default: draw } = await import('html2canvas-pro')
    const canvas = await draw(root, {
      backgroundColor: '#ffffff',
      scale: 2.5,
      width: WIDTH,
      height: Math.min(root.scrollHeight || MAX_HEIGHT, MAX_HEIGHT),
      windowWidth: WIDTH,
      windowHeight: MAX_HEIGHT,
      useCORS: true,
      imageTimeout: 5000,
      logging: false,
      removeContainer: true,
    })
    return await new Promise((done) => canvas.toBlob(done, 'image/jpeg', 0.82))
  } catch (failure) {
    appLogger.warn('[WebPage] 截图失败，将降级为 iframe 预览', { error: failureText(failure) })
    return null
  } finally {
    URL.revokeObjectURL(url)
    frame.remove()
  }
}

/** Waits until the page has loaded. After a timeout it is drawn as far as it has loaded. */
function loadFrame(frame: HTMLIFrameElement, url: string): Promise<void> {
  return new Promise((done, failed) => {
    const timer = setTimeout(done, LOAD_TIMEOUT_MS)
    frame.onload = () => {
      clearTimeout(timer)
      done()
    }
    frame.onerror = () => {
      clearTimeout(timer)
      failed(new Error('iframe load failed'))
    }
    frame.src = url
    document.body.append(frame)
  })
}
