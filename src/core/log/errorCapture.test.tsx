/*
 * Installs the capture once for all tests, because each call adds more listeners to `window`. The
 * URLs already reported are therefore shared as well, and only the mock is cleared between tests.
 */
import { installErrorCapture } from './errorCapture'

const error = vi.fn()
installErrorCapture({ error })
beforeEach(() => error.mockClear())

const failToLoad = (url: string) => {
  const image = document.createElement('img')
  image.src = url
  const frame = document.createElement('p')
  frame.className = 'cover'
  frame.append(image)
  // The event doesn't bubble, so the listener on `window` gets it in the capture phase, and only
  // if the image is in the document.
  document.body.append(frame)
  image.dispatchEvent(new Event('error'))
}

test('each URL that fails to load is reported once, and at most fifty of them per run', () => {
  failToLoad('https://files.example/0.webp')
  failToLoad('https://files.example/0.webp')
  expect(error).toHaveBeenCalledExactlyOnceWith(
    '[Resource] 资源加载失败',
    expect.objectContaining({ tag: 'IMG', url: 'https://files.example/0.webp', parent: 'pcover' }),
  )
  // These are 59 new URLs, but only 49 are logged, as the first one counts towards the limit.
  for (let at = 1; at < 60; at++) failToLoad(`https://files.example/${at}.webp`)
  expect(error).toHaveBeenCalledTimes(50)
})

test('errors and rejections that nobody caught are reported', () => {
  window.dispatchEvent(new ErrorEvent('error', { message: 'broken', lineno: 7, error: new Error('broken') }))
  const reason: unknown = Object.create(null) // can't be converted to a string
  window.onunhandledrejection!(Object.assign(new Event('unhandledrejection'), { reason }) as PromiseRejectionEvent)
  expect(error.mock.calls).toMatchObject([
    ['Uncaught Error', { message: 'broken', lineno: 7, stack: expect.stringContaining('broken') }],
    ['Unhandled Promise Rejection', { reason: '[object Object]' }],
  ])
})
