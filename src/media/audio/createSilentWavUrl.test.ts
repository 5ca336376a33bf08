import { createSilentWavUrl, silentWav } from './createSilentWavUrl'

test('a silent WAV file has the right length, header and samples', () => {
  const short = new DataView(silentWav(8_000, 8, 0.4))
  expect([short.byteLength, short.getUint32(4, true), short.getUint32(40, true)]).toEqual([8_044, 8_036, 8_000])
  expect([short.getUint8(44), short.getUint8(8_043)]).toEqual([128, 128])
  const loud = new DataView(silentWav(44_100, 16, 1))
  expect([loud.byteLength, loud.getUint32(28, true), loud.getUint8(44)]).toEqual([88_244, 88_200, 0])
})

test('the same silent WAV file is created only once', () => {
  let made = 0
  vi.spyOn(URL, 'createObjectURL').mockImplementation(() => `blob:${(made += 1)}`)
  const ask = (durationSeconds: number) => createSilentWavUrl({ durationSeconds })
  expect([ask(0.4), ask(1.5), ask(0.4)]).toEqual(['blob:1', 'blob:2', 'blob:1'])
})
