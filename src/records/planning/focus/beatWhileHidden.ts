const SECOND_BEAT = 'setInterval(() => postMessage(0), 1000)'

/**
 * Browsers let the timers of a hidden page run once a minute: a focus would end that much too late. Those of a worker
 * go on, so one beats the seconds as long as they are needed.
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
    // Without a file of its own it also starts without a link.
    const code = URL.createObjectURL(new Blob([SECOND_BEAT], { type: 'text/javascript' }))
    worker = new Worker(code)
    worker.onmessage = () => {
      URL.revokeObjectURL(code)
      if (isNeeded()) beat()
      else rest()
    }
  })
}
