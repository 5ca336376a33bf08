import { readClipboardText } from '@/core/device/readClipboardText'
import { keyValueStore } from '@/core/storage/keyValueStore'
import { signatureOf } from '@/core/text/signatureOf'

const HANDLED_KEY = 'velmorine:clipboard-paste:handled'
const CHECK_EVERY_MS = 120_000

/** These values are shared by all composers, and forgotten when the app is closed. */
let lastCheck = -Infinity
let lastOffered = ''

/** Returns the text in the clipboard if it was not offered before. Reads the clipboard at most every two minutes. */
export async function takeClipboardOffer(now = Date.now()): Promise<string | null> {
  if (now - lastCheck < CHECK_EVERY_MS) return null
  lastCheck = now
  const text = await readClipboardText()
  if (!text || text === lastOffered || signatureOf(text) === readHandled()) return null
  lastOffered = text
  return text
}

/** The user has pasted or dismissed this text, so it is not offered again. Only a hash of it is stored. */
export function markClipboardHandled(text: string): void {
  keyValueStore.write(HANDLED_KEY, JSON.stringify({ signature: signatureOf(text), at: Date.now() }))
}

function readHandled(): string | undefined {
  try {
    return (JSON.parse(keyValueStore.read(HANDLED_KEY) ?? '{}') as { signature?: string }).signature
  } catch {
    return undefined
  }
}
