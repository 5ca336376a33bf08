/** Takes what has been done out of the address. No new page, and nothing to go back to. */
export function withoutQuery(...names: string[]): void {
  const address = new URL(window.location.href)
  names.forEach((name) => address.searchParams.delete(name))
  window.history.replaceState(window.history.state, '', address)
}
