/** Text as its writer saw it: Windows saves plain text and tables in GB18030 or Big5, and says so nowhere. */
export function decodeText(bytes: Uint8Array): string {
  const [first, second] = bytes
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes)
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes)
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    // None may be right; the one with the fewest broken signs reads best.
    const readings = ['gb18030', 'big5', 'utf-8'].map((name) => new TextDecoder(name).decode(bytes))
    return readings.sort((one, other) => brokenSigns(one) - brokenSigns(other))[0]!
  }
}

const brokenSigns = (text: string): number => text.split(/[\uFFFD\uE000-\uF8FF]/).length

export const readText = async (blob: Blob): Promise<string> => decodeText(new Uint8Array(await blob.arrayBuffer()))

const SAMPLE_BYTES = 8192

/** Whether a file of an unknown kind can be read as text. */
export function isLikelyUtf8Text(bytes: Uint8Array): boolean {
  const sample = bytes.subarray(0, SAMPLE_BYTES)
  const controls = sample.filter((byte) => byte < 9 || (byte > 13 && byte < 32)).length
  if (sample.includes(0) || controls > sample.length / 100) return false
  const text = new TextDecoder().decode(sample)
  return brokenSigns(text) - 1 <= text.length / 10
}
