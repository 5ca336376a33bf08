/** Sound as numbers between -1 and 1, and as the 16-bit samples that travel. */

const SERVER_RATE = 16_000

/** One block of the microphone as the server wants it: straight between the neighbours, without a memory of the last. */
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

/** Half a sample at the end is none. */
export function fromServerBytes(bytes: ArrayBuffer): Float32Array<ArrayBuffer> {
  const view = new DataView(bytes)
  return Float32Array.from({ length: bytes.byteLength >> 1 }, (_, at) => view.getInt16(at * 2, true) / 32_768)
}

/** How loud it is, from 0 to 1 in steps of a hundredth. */
export function levelOf(samples: Float32Array): number {
  if (!samples.length) return 0
  const strength = Math.sqrt(samples.reduce((sum, sample) => sum + sample * sample, 0) / samples.length)
  const share = Math.min(Math.max((strength - 0.004) / 0.156, 0), 1)
  return Math.round(100 * Math.sqrt(share)) / 100
}
