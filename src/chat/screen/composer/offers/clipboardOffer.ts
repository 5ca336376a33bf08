import { readClipboardText } from '@/core/device/readClipboardText'
import { keyValueStore } from '@/core/storage/keyValueStore'

const HANDLED_KEY = 'velmorine:clipboard-paste:handled'
const CHECK_EVERY_MS = 120_000

/** In this run of the app, over all composers. */
let lastCheck = -Infinity
let lastOffered = ''

/** A text that the user copied and was not offered yet. Asked too soon after the last time, it gives nothing. */
export async function takeClipboardOffer(now = Date.now()): Promise<string | null> {
  if (now - lastCheck < CHECK_EVERY_MS) return null
  lastCheck = now
  const text = await readClipboardText()
  if (!text || text === lastOffered || signatureOf(text) === readHandled()) return null
  lastOffered = text
  return text
}

/** Pasted or dismissed, it is never offered again. Only its signature is kept. */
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

/** FNV-1a over the text's code units. */
function signatureOf(text: string): string {
  let hash = 2_166_136_261
  for (let at = 0; at < text.length; at += 1) hash = Math.imul(hash ^ text.charCodeAt(at), 16_777_619)
  return `${text.length.toString(36)}-${(hash >>> 0).toString(36)}`
}
