import { LAYOUT_BREAKPOINTS } from '@/core/platform/layoutMode'

/** Matches if any input device can hover and point precisely, such as a mouse or a trackpad. */
export const FINE_POINTER_QUERY = '(any-hover: hover) and (any-pointer: fine)'

export const hasFinePointer = (): boolean =>
  typeof window !== 'undefined' &&
  typeof window.matchMedia === 'function' &&
  window.matchMedia(FINE_POINTER_QUERY).matches

export const isCoarsePointer = (): boolean => !hasFinePointer()

export const isTouchOrNarrow = (): boolean => isCoarsePointer() || window.innerWidth < LAYOUT_BREAKPOINTS.tablet
