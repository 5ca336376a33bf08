import { createContext } from 'react'
import { useLocationProperty } from 'wouter/use-browser-location'

const readParameters = (names: readonly string[]): string => {
  const query = new URLSearchParams(window.location.search)
  return names.map((name) => query.get(name) ?? '').join(' ')
}

/** Identifies the current page, and in the drive also the folder. */
const readPageKey = (): string => `${window.location.pathname} ${readParameters(['folder'])}`

/** Overlays close when this key changes, because they belong to the previous page. */
export const usePageKey = (): string => useLocationProperty(readPageKey)

/**
 * Identifies the current page with the record, chat or tab that it shows. All other parameters of the URL only open
 * something on the same page, such as a sheet or the detail pane. Overlays don't use this key: a new record may get its
 * id while one of them is open.
 */
const readPlace = (): string => `${window.location.pathname} ${readParameters(['id', 'groupId', 'sessionId', 'seg'])}`

/**
 * The function with which a component finds out where it is shown. If the result has changed, the user has left that
 * place. The detail pane provides a function of its own, because its record can change while the page stays the same.
 */
export const ReadPlaceContext = createContext(readPlace)
