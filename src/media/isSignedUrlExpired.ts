/** Whether a signed URL has expired, or will expire within a minute. */
export const isSignedUrlExpired = (url: string): boolean =>
  Number(/[?&]Expires=(\d+)/.exec(url)?.[1] ?? Infinity) * 1000 < Date.now() + 60_000
