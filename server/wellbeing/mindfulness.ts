/** Relaxation exercises, and the user's sessions. */
import { readFile } from 'node:fs/promises'
import { Hono } from 'hono'
import { badRequest, notFound } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { insertOnce } from '../resources/collection.ts'
import { byEnd, readDuration, readEnd } from '../resources/timedSessions.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { clipFile, clipName, GUIDES } from './guides.ts'
import { BREATHING_LINES, PRACTICES, type GuidanceStep } from './practices.ts'

interface RelaxationSession {
  clientId?: string
  exerciseId: string
  type: string
  durationSeconds: number
  endedAt: string
}

const MAX_LISTED = 100

/** The exercises with the URLs of their recordings. */
function catalogAt(origin: string) {
  const clipsOf = (line: string) =>
    Object.fromEntries(GUIDES.map(({ id }) => [id, `${origin}/api/psychological/clips/${id}/${clipName(line)}.mp3`]))
  const withClips = (step: GuidanceStep) => {
    const audioUrls = clipsOf(step.text)
    return { ...step, audioUrl: audioUrls[GUIDES[0]!.id], audioUrls }
  }
  const phases = Object.entries(BREATHING_LINES).map(([phase, line]) => [phase, clipsOf(line)] as const)
  const phaseAudio = {
    phaseAudioUrl: Object.fromEntries(phases.map(([phase, clips]) => [phase, clips[GUIDES[0]!.id]])),
    phaseAudioUrls: Object.fromEntries(phases),
  }
  return PRACTICES.map((practice) => ({
    ...practice,
    ...(practice.type === 'breathing' && phaseAudio),
    ...(practice.steps && { steps: practice.steps.map(withClips) }),
    ...(practice.durationScripts && {
      durationScripts: practice.durationScripts.map((script) => ({ ...script, steps: script.steps.map(withClips) })),
    }),
  }))
}

export function mindfulnessRoutes(world: World) {
  const sessions = world.records.table<RelaxationSession>('relaxationSessions')
  return new Hono<SignedIn>()
    .get('/mindfulness', (c) =>
      c.json({ exercises: catalogAt(new URL(c.req.url).origin), voices: GUIDES.map(({ id, name }) => ({ id, name })) }),
    )
    .get('/mindfulness/:id', (c) => {
      const exercise = catalogAt(new URL(c.req.url).origin).find(({ id }) => id === c.req.param('id'))
      if (!exercise) throw notFound('练习')
      return c.json(exercise)
    })
    .get('/relaxation-sessions', (c) => c.json(sessions.all(c.var.userId).sort(byEnd).slice(0, MAX_LISTED)))
    .post('/relaxation-sessions', async (c) => {
      const { clientId, exerciseId, type, ...body } = await readBody<RelaxationSession>(c)
      if (!asText(exerciseId)) throw badRequest('请选择一个练习')
      const durationSeconds = readDuration(body.durationSeconds, '这次练习的时长不正确')
      const endedAt = readEnd(body.endedAt)
      const session = { clientId, exerciseId: asText(exerciseId), type: asText(type), durationSeconds, endedAt }
      return c.json(insertOnce(sessions, c.var.userId, session).record, 201)
    })
}

/** Works without a sign-in, because the audio player sends no token. */
export const guidanceClipRoutes = () =>
  new Hono().get('/psychological/clips/:guide/:clip', async (c) => {
    const guide = GUIDES.find(({ id }) => id === c.req.param('guide'))
    const name = /^([0-9a-f]+)\.mp3$/.exec(c.req.param('clip'))?.[1]
    const sound = guide && name && (await readFile(clipFile(guide.id, name)).catch(() => undefined))
    if (!sound) throw notFound('录音')
    return c.body(new Uint8Array(sound), 200, { 'Content-Type': 'audio/mpeg', 'Cache-Control': 'max-age=86400' })
  })
