/**
 * Records the numbers that the app speaks, and the spoken instructions of the local server's exercises:
 * `node --import tsx tools/recordVoice.ts`.
 * The recordings are in the repository, so run this only after changing a spoken text.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { runEspeak } from '../server/services/runEspeak.ts'
import { clipFile, clipName, GUIDES } from '../server/wellbeing/guides.ts'
import { GUIDED_LINES } from '../server/wellbeing/practices.ts'

async function record(file: string, ...speech: Parameters<typeof runEspeak>) {
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, await runEspeak(...speech))
}

/** Repetitions are counted once a second, so no number may take longer. */
const QUICK = { wordsPerMinute: 240 }
for (let count = 1; count <= 100; count++) await record(`public/voice/count/${count}.mp3`, String(count), QUICK)
await record('public/voice/cue/start.mp3', '开始', QUICK)

for (const { id, voice } of GUIDES)
  for (const line of GUIDED_LINES)
    await record(clipFile(id, clipName(line)), line, { voice, wordsPerMinute: 140, kilobits: 24 })
