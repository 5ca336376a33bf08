const bringToMiddle = (row: HTMLElement) => row.scrollIntoView({ behavior: 'smooth', block: 'center' })

/** Brings a message of a list into view and marks it for a moment; false when it isn't there. */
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
