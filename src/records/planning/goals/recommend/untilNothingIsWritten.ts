import { focusedField } from '@/ui/layout/focusedField'

const LOOK_AGAIN_MS = 300

/** The field holds words already, or was opened to be written into. */
function isWriting(): boolean {
  const field = focusedField()
  if (!field) return false
  const hasText = 'value' in field ? field.value !== '' : !!field.textContent
  return hasText || field.closest('[role=dialog]') !== null
}

/** A sheet that opens by itself over a field in use would take the next letters. */
export async function untilNothingIsWritten(isWanted: () => boolean): Promise<void> {
  while (isWanted() && isWriting()) await new Promise((resolve) => setTimeout(resolve, LOOK_AGAIN_MS))
}
