/**
 * Records the voice clips that ship with the app, with `espeak-ng`: `node --import tsx tools/recordVoice.ts`.
 * The files are kept, so this runs only when a clip is to change.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { runEspeak } from '../server/runEspeak.ts'

async function record(file: string, text: string, wordsPerMinute: number) {
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, await runEspeak(text, { wordsPerMinute }))
}

/** Counted repetitions follow each other by the second: no number may take longer. */
const QUICK = 240
for (let count = 1; count <= 100; count++) await record(`public/voice/count/${count}.mp3`, String(count), QUICK)
await record('public/voice/cue/start.mp3', '开始', QUICK)
