import { onSessionEnd } from '@/core/session/sessionEnd'
import { synthesizeSpeech } from '@/services/speech'

/** The URLs of lines that the server has synthesised, by text. A line is removed when it is played. */
const lines = new Map<string, Promise<string>>()
const MAX_LINES = 20

export const isLineKnown = (text: string): boolean => lines.has(text)

/** The URL of the synthesised text. Until the line is played, further calls with the same text return the same URL. */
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

/** Removes a line that is about to be played. The caller must then revoke its URL. */
export function takeLine(text: string, line: Promise<string>): void {
  if (lines.get(text) === line) lines.delete(text)
}

function discard(text: string, line: Promise<string>): void {
  takeLine(text, line)
  line.then((url) => URL.revokeObjectURL(url)).catch(() => undefined)
}

// Deletes the lines, because those of a workout may contain texts that the user has written.
onSessionEnd('traces', () => lines.forEach((line, text) => discard(text, line)))
