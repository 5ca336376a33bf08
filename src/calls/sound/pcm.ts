/** Converts sound between numbers from -1 to 1 and the 16-bit samples that are sent. */

const SERVER_RATE = 16_000

/** Converts a block of microphone sound to the server's sample rate by linear interpolation. */
export function toServerSamples(input: Float32Array, inputRate: number): Int16Array {
  const ratio = inputRate / SERVER_RATE
  const output = new Int16Array(Math.floor(input.length / ratio))
  for (let at = 0; at < output.length; at += 1) {
    const position = at * ratio
    const before = Math.floor(position)
    const one = input[before] ?? 0
    const next = input[before + 1] ?? one
    const value = one + (next - one) * (position - before)
    output[at] = Math.max(-32_768, Math.min(32_767, Math.round(value * 32_767)))
  }
  return output
}

/** An incomplete sample at the end is ignored. */
export function fromServerBytes(bytes: ArrayBuffer): Float32Array<ArrayBuffer> {
  const view = new DataView(bytes)
  return Float32Array.from({ length: bytes.byteLength >> 1 }, (_, at) => view.getInt16(at * 2, true) / 32_768)
}

/** The volume from 0 to 1, in steps of 0.01. */
export function levelOf(samples: Float32Array): number {
  if (!samples.length) return 0
  const strength = Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length)
  const share = Math.min(Math.max((strength - 0.004) / 0.156, 0), 1)
  return Math.round(100 * Math.sqrt(share)) / 100
}
