/**
 * The worker thread of `runEspeak.ts`: speaks one text after the other, and sends each sound through the port that came
 * with its text.
 */
import { parentPort } from 'node:worker_threads'
import { Mp3Encoder } from '@breezystack/lamejs'
import loadEspeak from '@echogarden/espeak-ng-emscripten'

const RATE = 22_050
const CALL_RATE = 24_000
/** The thread ends after this time without a text, because it uses 40 to 80 MB and starts again in half a second. */
const REST_MS = 10 * 60_000

const { eSpeakNGWorker: Speaker } = await loadEspeak()
const speaker = new Speaker()
let rest

parentPort.on('message', ({ port, text, format, voice, wordsPerMinute, kilobits }) => {
  clearTimeout(rest)
  rest = setTimeout(() => process.exit(), REST_MS)
  speaker.set_voice(voice)
  speaker.set_rate(wordsPerMinute)
  const pieces = []
  speaker.synthesize(text, (samples) => void pieces.push(Buffer.from(samples.buffer)))
  const samples = new Int16Array(new Uint8Array(Buffer.concat(pieces)).buffer)
  port.postMessage(format === 'pcm' ? forCall(samples) : encode(samples, kilobits))
  port.close()
})

function encode(samples, kilobits) {
  const encoder = new Mp3Encoder(1, RATE, kilobits)
  return Buffer.concat([encoder.encodeBuffer(samples), encoder.flush()].map((part) => Buffer.from(part)))
}

/** Converts the sound to the sample rate of calls, by linear interpolation. */
function forCall(samples) {
  const sampleAt = (_, at) => {
    const place = (at * RATE) / CALL_RATE
    const before = samples[Math.floor(place)]
    return before + (place % 1) * ((samples[Math.ceil(place)] ?? 0) - before)
  }
  const length = Math.floor((samples.length * CALL_RATE) / RATE)
  return new Uint8Array(Int16Array.from({ length }, sampleAt).buffer)
}
