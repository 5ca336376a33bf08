/** Resolves when the browser is idle, or after `timeout` milliseconds at the latest. */
export const whenIdle = (timeout: number): Promise<unknown> =>
  new Promise((resolve) => {
    // Safari has no `requestIdleCallback`, so there it is a short pause.
    if (typeof requestIdleCallback === 'function') requestIdleCallback(resolve, { timeout })
    else setTimeout(resolve, 300)
  })
