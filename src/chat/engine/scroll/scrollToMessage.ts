/** Brings a message of a list into view and marks it for a moment; false when it isn't there. */
export function scrollToMessage(container: HTMLElement | null, messageId?: string, durationMs = 2_500): boolean {
  const rows = container?.querySelectorAll<HTMLElement>('[data-message-id]')
  const row = [...(rows ?? [])].find((element) => messageId && element.dataset.messageId === messageId)
  if (!row) return false
  row.scrollIntoView({ behavior: 'smooth', block: 'center' })
  row.classList.add('search-highlight')
  setTimeout(() => row.classList.remove('search-highlight'), durationMs)
  return true
}
