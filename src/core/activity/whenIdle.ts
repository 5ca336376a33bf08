/** Resolves when the page has a moment, or after that time at the latest. */
export const whenIdle = (timeout: number): Promise<unknown> =>
  new Promise((resolve) => {
    // Safari has no such call.
    if (typeof requestIdleCallback === 'function') requestIdleCallback(resolve, { timeout })
    else setTimeout(resolve, 300)
  })
