import { useLocationProperty } from 'wouter/use-browser-location'

const placeNow = (): string =>
  `${window.location.pathname} ${new URLSearchParams(window.location.search).get('folder') ?? ''}`

/**
 * Identifies the current page, and in the drive also the folder. Overlays close when it changes, because they belong to
 * the previous page.
 */
export const usePageKey = (): string => useLocationProperty(placeNow)
