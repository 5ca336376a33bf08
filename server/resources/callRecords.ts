/** Calls with 小汐: the transcript, the recording, and a summary, which a model writes a little later. */
import { Hono, type Context } from 'hono'
import { isInDanger } from '../assistant/danger.ts'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import { findMedia, mediaOf, mediaUrlAt, type Media } from '../media.ts'
import { addMessage } from '../messages.ts'
import type { Model } from '../model/connectModel.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { findOwn, insertOnce } from './collection.ts'
import { paginate } from './paginate.ts'

interface CallFields {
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

export type CallRecord = CallFields & Stored

const INSTRUCTIONS = `用一两句话总结这通电话：说定了什么，还有什么要做。用「你」称呼用户，只写电话里说过的。没有得到回答的事不算说定；要用户点确认的，不知道点了没有，别说做了或没做。`
/**
 * The ids of calls whose summary the model is still writing. Until it is ready, the stored `summary` lists the user's
 * own sentences. That list stays if the server stops meanwhile.
 */
const summariesUnderWay = new Set<string>()

export const callRecordsOf = (world: World) => world.records.table<CallFields>('callRecords')

/** The time of the call in ISO format. `endedAt` is converted, because other programs may send it in another format. */
export const momentOfCall = ({ endedAt, createdAt }: CallRecord): string => new Date(endedAt ?? createdAt).toISOString()

export function describeCall(world: World, origin: string, { audioFileId, ...call }: CallRecord, days?: number) {
  const audio = audioFileId ? mediaOf(world).find(call.userId, audioFileId) : undefined
  const createdAt = momentOfCall(call)
  const described = { ...call, createdAt, audioUrl: audio && mediaUrlAt(world, origin, audio.id, days) }
  return summariesUnderWay.has(call.id) ? { ...described, summary: '', summaryStatus: 'pending' } : described
}

/** Call this when a file became private or public, or was deleted permanently: it may be the recording of a call. */
export function refreshCallWithRecording(world: World, { userId, id }: Media) {
  const calls = callRecordsOf(world)
  const call = calls.all(userId).find(({ audioFileId }) => audioFileId === id)
  if (call) calls.update(call, {})
}

async function summarize(world: World, model: Model, { id, userId, transcript }: CallRecord): Promise<void> {
  const material = transcript.map(({ role, content }) => `${role === 'user' ? '用户' : '小汐'}：${content}`).join('\n')
  const task = { instructions: INSTRUCTIONS, requests: '写总结。', material }
  summariesUnderWay.add(id)
  // If the model fails, `write` has already logged the error, and the user's own sentences stay as the summary.
  const summary = await model.write(task).catch(() => undefined)
  summariesUnderWay.delete(id)
  const call = callRecordsOf(world).find(userId, id)
  if (call) callRecordsOf(world).update(call, summary ? { summary } : {})
}

export function callRecordRoutes(world: World) {
  const calls = callRecordsOf(world)
  const describe = (c: Context, call: CallRecord) => describeCall(world, new URL(c.req.url).origin, call)
  const routes = new Hono<SignedIn>()
  routes.post('/', async (c) => {
    const { clientId, endedAt, sessionId, durationSec = 0, transcript = [] } = await readBody<CallFields>(c)
    const said = transcript.flatMap(({ role, content }) => (role === 'user' ? [content] : []))
    const summary = said.length > 0 ? `你提到了：\n\n${said.map((each) => `- ${each}`).join('\n')}` : ''
    const fields = { clientId, endedAt, sessionId, durationSec, transcript, summary, summaryStatus: 'done' }
    const { record: call, isNew } = insertOnce(calls, c.var.userId, fields)
    if (!isNew) return c.json({ callRecordId: call.id })
    if (world.model && said.length > 0 && !said.some(isInDanger)) void summarize(world, world.model, call)
    const card = { ...describe(c, call), type: 'call' }
    addMessage(world, c.var.userId, { role: 'assistant', type: 'card', sessionId: sessionId ?? null, card })
    return c.json({ callRecordId: call.id }, 201)
  })
  routes.get('/', (c) => {
    const limit = readNumber(c, 'limit', 20, 100) || 20
    const { items, nextCursor } = paginate(calls.all(c.var.userId), c.req.query('cursor'), momentOfCall, limit)
    return c.json({
      items: items.map((call) => describe(c, call)),
      nextCursor,
      hasMore: nextCursor !== null,
    })
  })
  routes.get('/:id', (c) => {
    const call = findOwn(calls, c.var.userId, c.req.param('id'), '通话记录')
    return c.json(describe(c, call))
  })
  routes.patch('/:id/audio', async (c) => {
    const call = findOwn(calls, c.var.userId, c.req.param('id'), '通话记录')
    const audioFileId = asText((await readBody(c)).audioFileId)
    findMedia(world, c.var.userId, [audioFileId])
    return c.json(describe(c, calls.update(call, { audioFileId })))
  })
  return routes
}
