/** Whether a file's signed address has run out, or will in a minute. */
export const hasExpired = (url: string): boolean =>
  Number(/[?&]Expires=(\d+)/.exec(url)?.[1] ?? Infinity) * 1000 < Date.now() + 60_000
