import { focusedField } from '@/ui/layout/focusedField'

const LOOK_AGAIN_MS = 300

/**
 * Whether the user is typing: the focused field contains text. In a dialog, an empty field counts too, because a sheet
 * must not open over a dialog that the user is filling in.
 */
function isTyping(): boolean {
  const field = focusedField()
  if (!field) return false
  const hasText = 'value' in field ? field.value !== '' : !!field.textContent
  return hasText || field.closest('[role=dialog]') !== null
}

/**
 * Waits until the user has stopped typing, or `isWanted` returns false. A sheet that opens by itself would otherwise
 * take the focus and the next letters.
 */
export async function untilUserStopsTyping(isWanted: () => boolean): Promise<void> {
  while (isWanted() && isTyping()) await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN_MS))
}
