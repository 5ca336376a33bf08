/** The user's jottings by day. They are stored as messages. */
import { setTimeout as wait } from 'node:timers/promises'
import { Hono, type Context } from 'hono'
import { growthOf } from '../growth/growthOf.ts'
import { badRequest } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { findMedia, type Media } from '../media.ts'
import { addMessage, describeMessage, mediaIdsOf, messagesOf, type Message, type MessageFields } from '../messages.ts'
import { transcribeMedia } from '../services/Recognition.ts'
import type { SignedIn } from '../session.ts'
import { userClock, type UserClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { findOwn, withoutServerFields } from './collection.ts'
import { listDiaries, listWritten } from './diaries.ts'

/** A jotting as the app sends it, with a flag for each kind of file in it. */
interface Note extends MessageFields {
  date: string
  hasImage: boolean
  hasVideo: boolean
  hasVoice: boolean
  hasFile: boolean
  isAudioFile: boolean
  fileId: string
  /** m:ss */
  voiceDuration: string
}

export const isJotting = ({ source }: Message): boolean => source === 'daily_note'

/**
 * How long a request waits for the transcript of its recording. After a minute the app would give up and send the
 * recording again. A transcript that is ready later is added to the jotting.
 */
const MAX_WAIT_MS = 20_000

/**
 * The day that the user has chosen, otherwise the day on which the jotting was written, even if it was uploaded later.
 */
export const dayOfJotting = ({ date, createdAt }: Message, { day: dayOf }: UserClock): string =>
  asText(date).slice(0, 10) || dayOf(createdAt)

/** The day of each diary and jotting. Every screen that counts what was written uses this list. */
export function writtenDays(world: World, userId: string): string[] {
  const clock = userClock(world, userId)
  const diaries = listWritten(world, userId).map(({ date }) => date.slice(0, 10))
  const jottings = messagesOf(world).all(userId).filter(isJotting)
  return [...diaries, ...jottings.map((jotting) => dayOfJotting(jotting, clock))]
}

export function countByDay(days: readonly string[], startDate = '', endDate = '9999'): Record<string, number> {
  const counts: Record<string, number> = {}
  for (const day of days) if (day >= startDate && day <= endDate) counts[day] = (counts[day] ?? 0) + 1
  return counts
}

const typeOf = ({ hasVideo, hasImage, hasVoice, hasFile, isAudioFile }: Partial<Note>): string => {
  if (hasVideo) return 'video'
  if (hasImage) return 'image'
  if (hasVoice) return isAudioFile ? 'audio' : 'voice'
  return hasFile ? 'file' : 'text'
}

const secondsOf = (clock: unknown): number | undefined => {
  const [minutes, seconds] = asText(clock).split(':').map(Number)
  return seconds === undefined ? undefined : minutes! * 60 + seconds
}

export function noteRoutes(world: World) {
  const table = messagesOf(world)
  const routes = new Hono<SignedIn>()
  const jottingsOf = (userId: string) => table.all(userId).filter(isJotting)

  const findWords = async (id: string, recording: Media) => {
    const heard = await transcribeMedia(world, recording).catch(() => undefined)
    const note = table.find(recording.userId, id)
    // A text that the user has typed meanwhile isn't replaced.
    if (heard?.text && note && !note.content) table.update(note, { content: heard.text, voiceText: heard.text })
  }

  /** The jottings, the diary and the pictures of a day, which one page of the app shows together. */
  const describeDay = (c: Context<SignedIn>, day: string) => {
    const { userId } = c.var
    const clock = userClock(world, userId)
    const notes = jottingsOf(userId)
      .filter((note) => dayOfJotting(note, clock) === day)
      .map((note) => describeNote(world, c, note))
    const diary = listDiaries(world, userId).find(({ date }) => date.startsWith(day)) ?? null
    return { notes, diary, images: notes.flatMap(({ imageFiles }) => imageFiles ?? []) }
  }

  routes.get('/stats/heatmap', (c) => {
    const { startDate, endDate } = c.req.query()
    const notes = jottingsOf(c.var.userId)
    const heatmap = countByDay(writtenDays(world, c.var.userId), startDate, endDate)
    const texts = [...notes, ...listWritten(world, c.var.userId)]
    const chars = texts.reduce((sum, { content }) => sum + content.length, 0)
    return c.json({ heatmap, stats: { days: Object.keys(heatmap).length, count: notes.length, chars } })
  })
  routes.get('/today', (c) => c.json(describeDay(c, userClock(world, c.var.userId).day())))
  routes.get('/:date', (c) => c.json(describeDay(c, c.req.param('date'))))

  routes.post('/', async (c) => {
    const { userId } = c.var
    const body = withoutServerFields(await readBody<Note>(c))
    const { hasImage: _i, hasVideo: _v, hasVoice: _a, hasFile: _f, isAudioFile: _m, fileId, ...fields } = body
    const type = typeOf(body)
    const files = { ...fields, ...(fileId && { fileFileId: fileId }) }
    findMedia(world, userId, mediaIdsOf(files))
    if (type === 'text' && !asText(body.content).trim()) throw badRequest('内容不能为空')
    // The server transcribes a recording, unless the app sends the text with it or transcribes it by a separate
    // request.
    const isUnheard = type === 'voice' && !body.content && !body.clientHandledStt
    const [recording] = isUnheard ? findMedia(world, userId, [body.audioFileId]) : []
    const note = {
      ...files,
      duration: body.duration ?? secondsOf(body.voiceDuration),
      source: 'daily_note',
    }
    // If the app sends a jotting or its recording again, the existing jotting is updated.
    const known = jottingsOf(userId).find(
      ({ clientId, audioFileId }) =>
        (clientId && clientId === body.clientId) || (audioFileId && audioFileId === body.audioFileId),
    )
    if (known) return c.json(describeMessage(world, c, table.update(known, { ...note, timestamp: known.timestamp })))
    const { id } = addMessage(world, userId, { ...note, type })
    if (recording) await Promise.race([findWords(id, recording), wait(MAX_WAIT_MS, undefined, { ref: false })])
    const message = findOwn(table, userId, id, '随记')
    return c.json(
      { ...describeMessage(world, c, message), growthReward: growthOf(world, userId).grow(2, '写随记') },
      201,
    )
  })
  routes.delete('/:id', (c) => {
    table.remove(findOwn(table, c.var.userId, c.req.param('id'), '随记'))
    return c.json({ success: true })
  })
  return routes
}

function describeNote(world: World, c: Context, note: Message) {
  const { type } = note
  return {
    ...describeMessage(world, c, note),
    hasImage: type === 'image',
    hasVideo: type === 'video',
    hasVoice: type === 'voice' || type === 'audio',
    isAudioFile: type === 'audio',
    hasFile: type === 'file',
  }
}
