/** Removes query parameters that have been handled from the URL, without a navigation or a new history entry. */
export function removeQueryParams(...names: string[]): void {
  const address = new URL(window.location.href)
  names.forEach((name) => address.searchParams.delete(name))
  window.history.replaceState(window.history.state, '', address)
}
