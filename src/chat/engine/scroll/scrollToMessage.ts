const bringToMiddle = (row: HTMLElement) => row.scrollIntoView({ behavior: 'smooth', block: 'center' })

/** Scrolls to a message and highlights it for a moment. Returns false if the message isn't in the list. */
export function scrollToMessage(
  container: HTMLElement | null,
  messageId?: string,
  durationMs = 2_500,
  scrollTo: (row: HTMLElement) => void = bringToMiddle,
): boolean {
  const rows = container?.querySelectorAll<HTMLElement>('[data-message-id]')
  const row = [...(rows ?? [])].find((element) => messageId && element.dataset.messageId === messageId)
  if (!row) return false
  scrollTo(row)
  row.classList.add('search-highlight')
  setTimeout(() => row.classList.remove('search-highlight'), durationMs)
  return true
}
