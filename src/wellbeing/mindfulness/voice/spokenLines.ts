import { onSessionEnd } from '@/core/session/sessionEnd'
import { synthesizeSpeech } from '@/services/speech'

/** Lines that the server speaks, by their words. Each is played once and then asked for anew. */
const lines = new Map<string, Promise<string>>()
const MAX_LINES = 20

export const isLineKnown = (text: string): boolean => lines.has(text)

/** The address of a spoken line. Requests for the same words share one answer until it is taken. */
export function spokenLine(text: string): Promise<string> {
  const known = lines.get(text)
  if (known) return known
  const line = synthesizeSpeech({ text })
  lines.set(text, line)
  line.catch(() => takeLine(text, line))
  for (const [oldest, forgotten] of lines) {
    if (lines.size <= MAX_LINES) break
    discard(oldest, forgotten)
  }
  return line
}

/** The player that takes a line releases its address. */
export function takeLine(text: string, line: Promise<string>): void {
  if (lines.get(text) === line) lines.delete(text)
}

function discard(text: string, line: Promise<string>): void {
  takeLine(text, line)
  line.then((url) => URL.revokeObjectURL(url)).catch(() => undefined)
}

// A workout's lines hold the user's own words.
onSessionEnd('traces', () => lines.forEach((line, text) => discard(text, line)))
