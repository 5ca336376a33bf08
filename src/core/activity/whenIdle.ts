/** Resolves when the browser is idle, or after `timeout` milliseconds at the latest. */
export const whenIdle = (timeout: number): Promise<unknown> =>
  new Promise((resolve) => {
    // Safari has no `requestIdleCallback`, so the app waits for a short time there.
    if (typeof requestIdleCallback === 'function') requestIdleCallback(resolve, { timeout })
    else setTimeout(resolve, 300)
  })
