/** Words said aloud, where the machine has the program for it. */
import { spawn } from 'node:child_process'
import { setImmediate } from 'node:timers/promises'
import { Mp3Encoder } from '@breezystack/lamejs'
import { Refusal } from './answers.ts'

const PROGRAM = 'espeak-ng'
const AT_MOST_MS = 10_000
const SAMPLE_RATE = 22_050
const WAV_HEADER = 44

interface Speaker {
  /** Of the program's own; a variant stands behind a plus. Plain `cmn` reads most signs as English. */
  voice?: string
  wordsPerMinute?: number
  kilobits?: number
}

/** An MP3 of the words. They reach the program as its input: as an argument they could be an option. */
export async function runEspeak(text: string, speaker: Speaker = {}): Promise<Buffer> {
  const { voice = 'cmn-latn-pinyin', wordsPerMinute = 180, kilobits = 32 } = speaker
  const wav = await collect(['-v', voice, '-s', String(wordsPerMinute), '--stdin', '--stdout'], text)
  const samples = new Int16Array(wav.length > WAV_HEADER ? (wav.length - WAV_HEADER) >> 1 : 0)
  for (let at = 0; at < samples.length; at++) samples[at] = wav.readInt16LE(WAV_HEADER + at * 2)
  const encoder = new Mp3Encoder(1, SAMPLE_RATE, kilobits)
  const parts: Buffer[] = []
  for (let at = 0; at < samples.length; at += SAMPLE_RATE) {
    parts.push(Buffer.from(encoder.encodeBuffer(samples.subarray(at, at + SAMPLE_RATE))))
    // Other requests are answered between two seconds of speech.
    await setImmediate()
  }
  return Buffer.concat([...parts, Buffer.from(encoder.flush())])
}

function collect(args: string[], input: string): Promise<Buffer> {
  return new Promise((resolve, reject) => {
    const program = spawn(PROGRAM, args, { stdio: ['pipe', 'pipe', 'ignore'], timeout: AT_MOST_MS })
    const chunks: Buffer[] = []
    program.stdout.on('data', (chunk: Buffer) => chunks.push(chunk))
    program.on('error', () => reject(new Refusal(501, '这台服务器没有安装 espeak-ng', 'NOT_INSTALLED')))
    program.on('close', (code) => {
      if (code === 0 && chunks.length) resolve(Buffer.concat(chunks))
      else reject(new Refusal(500, '无法朗读这段文字', 'SPEECH_FAILED'))
    })
    // A program that is missing or gives up leaves its input broken; the events above tell of it.
    program.stdin.on('error', () => undefined)
    program.stdin.end(input)
  })
}
