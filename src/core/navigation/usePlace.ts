import { useLocationProperty } from 'wouter/use-browser-location'

const placeNow = (): string =>
  `${window.location.pathname} ${new URLSearchParams(window.location.search).get('folder') ?? ''}`

/** The page on view, and in the drive its folder: what was opened over one place is not about the next. */
export const usePlace = (): string => useLocationProperty(placeNow)
