/*
 * Checks the sample conversion with computed inputs, and the call audio engine against fake
 * browser objects. The engine tests call `standIn` before they create an engine, since it replaces
 * the global audio classes and `navigator`. They then drive the engine by moving the fake clock,
 * sending blocks through the fake port or firing events on the fake track, and read the results
 * from recorded start times and mock calls.
 */
import { CallAudioEngine } from './CallAudioEngine'
import { fromServerBytes, levelOf, toServerSamples } from './pcm'

// 48,000 / 16,000 is a ratio of 3, and 4096 / 3 is rounded down to 1365. At 44,100 Hz the ratio is
// 2.75625, which gives 1486.
test.each([
  [48_000, 1365],
  [44_100, 1486],
])('a block at %i Hz becomes %i samples', (rate, length) => {
  // Rises from 0 to almost 2, so the last sample is out of range and must be clipped to 32,767.
  const rising = Float32Array.from({ length: 4096 }, (_, at) => at / 2048)
  const samples = toServerSamples(rising, rate)
  expect([samples.length, samples[0], samples.at(-1)]).toEqual([length, 0, 32_767])
  // At 48,000 Hz, sample 100 is read at position 300, which gives about 4800. The precision of -1
  // tolerates a difference below 5.
  expect(samples[100]).toBeCloseTo((32_767 * ((100 * rate) / 16_000)) / 2048, -1)
})

test('an incomplete sample is ignored, and the volume stays between 0 and 1', () => {
  // Little-endian pairs: 0, 64 is 16,384 and 0, 192 is -16,384. The 7 is half a sample.
  expect(Array.from(fromServerBytes(new Uint8Array([0, 64, 0, 192, 7]).buffer))).toEqual([0.5, -0.5])
  const level = (strength: number) => levelOf(new Float32Array(2048).fill(strength))
  // 0.003 is below the threshold of 0.004. For 0.043, the share is 0.039 / 0.156 = 0.25, whose
  // root is 0.5.
  expect([level(0.003), level(0.043), level(0.5)]).toEqual([0, 0.5, 1])
})

/** A fake audio context with a fixed time. It records when sounds start. */
function standIn() {
  const starts: number[] = []
  const gains: { gain: { value: number } }[] = []
  const stop = vi.fn()
  const node = (own = {}): object =>
    Object.assign({ connect: (next: object) => next, disconnect: () => undefined }, own)
  const context = {
    currentTime: 1,
    sampleRate: 48_000,
    state: 'running',
    destination: node(),
    close: vi.fn(async () => undefined),
    resume: async () => undefined,
    audioWorklet: { addModule: async () => undefined },
    createMediaStreamSource: () => node(),
    createMediaStreamDestination: () => node({ stream: {} }),
    createAnalyser: () => node({ getFloatTimeDomainData: () => undefined }),
    // `push` returns the new length, so one less is the index of the node just added.
    createGain: () => gains[gains.push(node({ gain: { value: 1 } }) as (typeof gains)[0]) - 1],
    createBuffer: (_: number, length: number, rate: number) => ({ duration: length / rate, copyToChannel: () => {} }),
    createBufferSource: () => node({ start: (at: number) => starts.push(at), stop: () => undefined }),
  }
  const port: { onmessage?: (block: { data: Float32Array }) => void } = {}
  // A constructor that returns an object yields that object, so the engine and the test share one
  // context. An arrow function could not be called with `new`.
  vi.stubGlobal('AudioContext', function () {
    return context
  })
  vi.stubGlobal('AudioWorkletNode', function () {
    return node({ port })
  })
  const track = Object.assign(new EventTarget(), { stop })
  const getUserMedia = vi.fn(async () => ({ getTracks: () => [track] }))
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } })
  return { context, starts, port, stop, track, getUserMedia }
}

test('frames are played without gaps, and after a pause with a delay of 50 ms', async () => {
  const { context, starts } = standIn()
  const engine = new CallAudioEngine({ onPcmChunk: () => undefined })
  await engine.startCapture()
  const frame = new ArrayBuffer(4800)
  engine.playOutputPcm(frame)
  engine.playOutputPcm(frame)
  // Both frames have ended by now, so the third start counts from the current time: 5 + 0.05 s.
  context.currentTime = 5
  engine.playOutputPcm(frame)
  expect(starts.map((at) => Math.round(at * 1000))).toEqual([1050, 1150, 5050])
  engine.dispose()
})

test('while muted, nothing is sent', async () => {
  const { port } = standIn()
  const onPcmChunk = vi.fn()
  const engine = new CallAudioEngine({ onPcmChunk })
  await engine.startCapture()
  port.onmessage!({ data: new Float32Array(4096) })
  engine.setMuted(true)
  port.onmessage!({ data: new Float32Array(4096) })
  expect(onPcmChunk).toHaveBeenCalledTimes(1)
  engine.dispose()
})

test('a lost microphone is reported, and a failed second attempt does not end the call', async () => {
  const { context, track, getUserMedia } = standIn()
  const onMicrophoneLost = vi.fn()
  const engine = new CallAudioEngine({ onPcmChunk: () => undefined, onMicrophoneLost })
  await engine.startCapture()
  track.dispatchEvent(new Event('ended'))
  expect(onMicrophoneLost).toHaveBeenCalledOnce()
  getUserMedia.mockRejectedValueOnce(new Error('no'))
  expect([await engine.startCapture(), context.close.mock.calls.length]).toEqual([false, 0])
  expect(await engine.startCapture()).toBe(true)
  engine.dispose()
})

test('a microphone that is granted after the call has ended is closed at once', async () => {
  const { stop, context } = standIn()
  const engine = new CallAudioEngine({ onPcmChunk: () => undefined })
  // Not awaited, so that `dispose` runs while the microphone is still being requested.
  const starting = engine.startCapture()
  engine.dispose()
  expect([await starting, stop.mock.calls.length, context.close.mock.calls.length]).toEqual([false, 1, 0])
})
