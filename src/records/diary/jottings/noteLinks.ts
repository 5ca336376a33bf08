/**
 * Removes query parameters that have been handled from the URL, without a navigation or a new history entry. On other
 * pages they stay, because they belong to that page: a link to a chat message opens "/?messageId=…".
 */
export function removeQueryParams(...names: string[]): void {
  const address = new URL(window.location.href)
  if (!address.pathname.startsWith('/notes')) return
  names.forEach((name) => address.searchParams.delete(name))
  window.history.replaceState(window.history.state, '', address)
}
