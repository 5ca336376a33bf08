/** The path without trailing slashes, so that "/notes/" and "/notes" are one place. */
export const normalizeRoutePath = (path: string | null | undefined): string => path?.replace(/\/+$/, '') || '/'

export const isSameRoute = (a: string | null | undefined, b: string | null | undefined): boolean =>
  normalizeRoutePath(a) === normalizeRoutePath(b)
