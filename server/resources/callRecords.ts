/** Calls with 小汐: the transcript, the recording, and a summary, which a model writes a little later. */
import { Hono, type Context } from 'hono'
import { isInDanger } from '../assistant/danger.ts'
import { updateSavedCards } from '../assistant/savedCards.ts'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import { findMedia, mediaOf, mediaUrl, mediaUrlAt, TEN_YEARS, type Media } from '../media.ts'
import { addMessage } from '../messages.ts'
import type { Model } from '../model/connectModel.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { findOwn, insertOnce } from './collection.ts'
import { paginate } from './paginate.ts'

interface CallRecord {
  clientId?: string
  sessionId?: string
  durationSec: number
  transcript: { role: string; content: string }[]
  summaryStatus: string
  summary: string
  audioFileId?: string
  /**
   * When the call ended, by the clock of the device. `createdAt` may be much later: a device that was offline sends the
   * record when it is online again.
   */
  endedAt?: string
}

const INSTRUCTIONS = `用一两句话总结这通电话：说定了什么，还有什么要做。用「你」称呼用户，只写电话里说过的。没有得到回答的事不算说定；要用户点确认的，不知道点了没有，别说做了或没做。`
/**
 * The ids of calls whose summary the model is still writing. Until it is ready, the stored `summary` lists the user's
 * own sentences. That list stays if the server stops meanwhile.
 */
const summariesUnderWay = new Set<string>()

export const callRecordsOf = (world: World) => world.records.table<CallRecord>('callRecords')

/** The time of the call in ISO format. `endedAt` is converted, because other programs may send it in another format. */
export const momentOfCall = ({ endedAt, createdAt }: CallRecord & Stored): string =>
  new Date(endedAt ?? createdAt).toISOString()

function describeCall(world: World, c: Context, { audioFileId, ...call }: CallRecord & Stored, days?: number) {
  const audio = audioFileId ? mediaOf(world).find(call.userId, audioFileId) : undefined
  const createdAt = momentOfCall(call)
  const described = { ...call, createdAt, audioUrl: audio && mediaUrl(world, c, audio.id, '', days) }
  return summariesUnderWay.has(call.id) ? { ...described, summary: '', summaryStatus: 'pending' } : described
}

/**
 * Call this when a file became private or public, or was deleted permanently. If it is the recording of a call, the
 * call's card in the chat loses or regains its player.
 */
export function refreshCallWithRecording(world: World, { userId, id }: Media) {
  const call = callRecordsOf(world)
    .all(userId)
    .find(({ audioFileId }) => audioFileId === id)
  if (!call) return
  const audioUrl = mediaOf(world).find(userId, id) && mediaUrlAt(world, 'http://localhost', id, TEN_YEARS)
  updateSavedCards(world, userId, call.id, { audioUrl })
}

async function summarize(world: World, model: Model, { id, userId, transcript }: CallRecord & Stored): Promise<void> {
  const material = transcript.map(({ role, content }) => `${role === 'user' ? '用户' : '小汐'}：${content}`).join('\n')
  const task = { instructions: INSTRUCTIONS, requests: '写总结。', material }
  summariesUnderWay.add(id)
  try {
    const summary = await model.write(task)
    const call = callRecordsOf(world).find(userId, id)
    if (call) callRecordsOf(world).update(call, { summary })
  } catch {
    // `model.write` has already logged the error.
  } finally {
    summariesUnderWay.delete(id)
  }
}

export function callRecordRoutes(world: World) {
  const calls = callRecordsOf(world)
  const routes = new Hono<SignedIn>()
  routes.post('/', async (c) => {
    const { clientId, endedAt, sessionId, durationSec = 0, transcript = [] } = await readBody<CallRecord>(c)
    const said = transcript.flatMap(({ role, content }) => (role === 'user' ? [content] : []))
    const summary = said.length > 0 ? `你提到了：\n\n${said.map((each) => `- ${each}`).join('\n')}` : ''
    const fields = { clientId, endedAt, sessionId, durationSec, transcript, summary, summaryStatus: 'done' }
    const { record: call, isNew } = insertOnce(calls, c.var.userId, fields)
    if (!isNew) return c.json({ callRecordId: call.id })
    if (world.model && said.length > 0 && !said.some(isInDanger)) void summarize(world, world.model, call)
    const card = { ...describeCall(world, c, call), type: 'call' }
    addMessage(world, c.var.userId, { role: 'assistant', type: 'card', sessionId: sessionId ?? null, card })
    return c.json({ callRecordId: call.id }, 201)
  })
  routes.get('/', (c) => {
    const limit = readNumber(c, 'limit', 20, 100) || 20
    const { items, nextCursor } = paginate(calls.all(c.var.userId), c.req.query('cursor'), momentOfCall, limit)
    return c.json({
      items: items.map((call) => describeCall(world, c, call)),
      nextCursor,
      hasMore: nextCursor !== null,
    })
  })
  routes.get('/:id', (c) => {
    const call = findOwn(calls, c.var.userId, c.req.param('id'), '通话记录')
    const record = describeCall(world, c, call)
    if (record.summaryStatus !== 'pending')
      updateSavedCards(world, c.var.userId, call.id, describeCall(world, c, call, TEN_YEARS))
    return c.json(record)
  })
  routes.patch('/:id/audio', async (c) => {
    const call = findOwn(calls, c.var.userId, c.req.param('id'), '通话记录')
    const audioFileId = asText((await readBody(c)).audioFileId)
    findMedia(world, c.var.userId, [audioFileId])
    return c.json(describeCall(world, c, calls.update(call, { audioFileId })))
  })
  return routes
}
