const SECOND_BEAT = 'setInterval(() => postMessage(0), 1000)'

/**
 * Calls `beat` every second while the page is hidden, as long as `isNeeded`. Browsers throttle the timers of a hidden
 * page to one a minute, so a countdown would end late; timers in a worker are not throttled.
 */
export function beatWhileHidden(isNeeded: () => boolean, beat: () => void): void {
  if (typeof Worker === 'undefined') return
  let worker: Worker | undefined
  const rest = () => {
    worker?.terminate()
    worker = undefined
  }
  document.addEventListener('visibilitychange', () => {
    rest()
    if (document.visibilityState === 'visible' || !isNeeded()) return
    // The worker starts from a blob URL, not from a file, so it also starts offline.
    const code = URL.createObjectURL(new Blob([SECOND_BEAT], { type: 'text/javascript' }))
    worker = new Worker(code)
    worker.onmessage = () => {
      URL.revokeObjectURL(code)
      if (isNeeded()) beat()
      else rest()
    }
  })
}
