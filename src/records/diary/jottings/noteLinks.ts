/**
 * Removes query parameters that have been handled from the URL, without a navigation or a new history entry. If another
 * page is open by now, its URL isn't changed: the home page, for example, still needs the `messageId` in its own URL.
 */
export function removeQueryParams(...names: string[]): void {
  const address = new URL(window.location.href)
  if (!address.pathname.startsWith('/notes')) return
  names.forEach((name) => address.searchParams.delete(name))
  window.history.replaceState(window.history.state, '', address)
}
