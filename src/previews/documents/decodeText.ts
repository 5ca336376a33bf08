const SAMPLE_BYTES = 8192

/** Decodes text of an unknown encoding: Chinese Windows saves files as GB18030 or Big5, without saying so. */
export function decodeText(bytes: Uint8Array): string {
  const [first, second] = bytes
  if (first === 0xff && second === 0xfe) return new TextDecoder('utf-16le').decode(bytes)
  if (first === 0xfe && second === 0xff) return new TextDecoder('utf-16be').decode(bytes)
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    // The encoding with the fewest broken characters is taken. A sample is enough to find it in a large file.
    const begin = bytes.findIndex((byte) => byte > 127)
    const part = bytes.subarray(begin, begin + SAMPLE_BYTES)
    const brokenIn = (name: string) => countBrokenCharacters(new TextDecoder(name).decode(part))
    const [best] = ['gb18030', 'big5', 'utf-8'].sort((one, other) => brokenIn(one) - brokenIn(other))
    return new TextDecoder(best).decode(bytes)
  }
}

const countBrokenCharacters = (text: string): number => text.split(/[\uFFFD\uE000-\uF8FF]/).length

export const readText = async (blob: Blob): Promise<string> => decodeText(new Uint8Array(await blob.arrayBuffer()))

/** Whether a file of an unknown kind can be read as text. */
export function isLikelyUtf8Text(bytes: Uint8Array): boolean {
  const sample = bytes.subarray(0, SAMPLE_BYTES)
  const controls = sample.filter((byte) => byte < 9 || (byte > 13 && byte < 32)).length
  if (sample.includes(0) || controls > sample.length / 100) return false
  const text = new TextDecoder().decode(sample)
  return countBrokenCharacters(text) - 1 <= text.length / 10
}
