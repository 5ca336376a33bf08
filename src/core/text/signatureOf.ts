/** Identifies a text without containing it: an FNV-1a hash over its code units, and its length. */
export function signatureOf(text: string): string {
  let hash = 2_166_136_261
  for (let at = 0; at < text.length; at += 1) hash = Math.imul(hash ^ text.charCodeAt(at), 16_777_619)
  return `${text.length.toString(36)}-${(hash >>> 0).toString(36)}`
}
