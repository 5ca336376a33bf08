interface SilentWavOptions {
  sampleRate?: number
  bits?: 8 | 16
  durationSeconds: number
}

/** The URLs by format and duration, so that each file is created only once. */
const made = new Map<string, string>()

/** A silent recording. Played in a loop it keeps the loudspeaker awake between spoken words. */
export function createSilentWavUrl({ sampleRate = 8_000, bits = 8, durationSeconds }: SilentWavOptions): string {
  if (typeof URL.createObjectURL !== 'function') return ''
  const key = `${sampleRate}:${bits}:${durationSeconds}`
  const known = made.get(key)
  if (known) return known
  const url = URL.createObjectURL(new Blob([silentWav(sampleRate, bits, durationSeconds)], { type: 'audio/wav' }))
  made.set(key, url)
  return url
}

export function silentWav(sampleRate: number, bits: 8 | 16, durationSeconds: number): ArrayBuffer {
  const sampleBytes = bits / 8
  const length = Math.max(1, Math.round(durationSeconds)) * sampleRate * sampleBytes
  const file = new ArrayBuffer(44 + length)
  const view = new DataView(file)
  const write = (at: number, text: string) => new Uint8Array(file).set(new TextEncoder().encode(text), at)
  write(0, 'RIFF')
  view.setUint32(4, 36 + length, true)
  write(8, 'WAVEfmt ')
  view.setUint32(16, 16, true)
  view.setUint16(20, 1, true)
  view.setUint16(22, 1, true)
  view.setUint32(24, sampleRate, true)
  view.setUint32(28, sampleRate * sampleBytes, true)
  view.setUint16(32, sampleBytes, true)
  view.setUint16(34, bits, true)
  write(36, 'data')
  view.setUint32(40, length, true)
  // Samples of 8 bits are unsigned: silence is the middle value.
  if (bits === 8) new Uint8Array(file, 44).fill(128)
  return file
}
