/** How each voice sounds: a short note of its own, lower for lower voices and shorter for faster ones. */
import { Hono } from 'hono'
import { notFound } from '../answers.ts'
import { playTune } from '../assistant/playTune.ts'
import { VOICES } from '../assistant/speech.ts'
import type { SignedIn } from '../session.ts'

const PITCHES = [330, 196, 440]
const RATES = [-20, 0, 25]
const SECONDS = 1.4

export const voiceSampleRoutes = () =>
  new Hono<SignedIn>().get('/ai/voice/tts/preview-samples', (c) => {
    const { origin } = new URL(c.req.url)
    const samples = VOICES.flatMap(({ id }) =>
      RATES.map((speechRate) => ({
        voiceId: id,
        speechRate,
        url: `${origin}/api/voice-samples/${id}/${speechRate}`,
      })),
    )
    return c.json({ samples })
  })

/** A player sends no token. */
export const voiceSampleFileRoutes = () =>
  new Hono().get('/voice-samples/:voiceId/:speechRate', (c) => {
    const at = VOICES.findIndex(({ id }) => id === c.req.param('voiceId'))
    const speechRate = RATES.find((rate) => String(rate) === c.req.param('speechRate'))
    if (at < 0 || speechRate === undefined) throw notFound('音色')
    const sound = new Uint8Array(playTune(SECONDS / (1 + speechRate / 100), [PITCHES[at % PITCHES.length]!]))
    return c.body(sound, 200, { 'Content-Type': 'audio/wav' })
  })
