import { useLocationProperty } from 'wouter/use-browser-location'

/** Identifies the current page, and in the drive also the folder. */
export const readPageKey = (): string =>
  `${window.location.pathname} ${new URLSearchParams(window.location.search).get('folder') ?? ''}`

/** Overlays close when this key changes, because they belong to the previous page. */
export const usePageKey = (): string => useLocationProperty(readPageKey)
