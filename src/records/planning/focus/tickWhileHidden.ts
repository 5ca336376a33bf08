const WORKER_CODE = 'setInterval(() => postMessage(0), 1000)'

/**
 * Calls `tick` every second while the page is hidden, as long as `isNeeded`. Browsers throttle the timers of a hidden
 * page to one a minute, so a countdown would end late; timers in a worker are not throttled.
 */
export function tickWhileHidden(isNeeded: () => boolean, tick: () => void): void {
  if (typeof Worker === 'undefined') return
  let worker: Worker | undefined
  const stop = () => {
    worker?.terminate()
    worker = undefined
  }
  document.addEventListener('visibilitychange', () => {
    stop()
    if (document.visibilityState === 'visible' || !isNeeded()) return
    // The worker starts from a blob URL, not from a file, so it also starts offline.
    const code = URL.createObjectURL(new Blob([WORKER_CODE], { type: 'text/javascript' }))
    worker = new Worker(code)
    worker.onmessage = () => {
      URL.revokeObjectURL(code)
      if (isNeeded()) tick()
      else stop()
    }
  })
}
