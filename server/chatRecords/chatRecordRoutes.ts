import { Hono, type Context } from 'hono'
import { ApiError, badRequest, notFound } from '../http/errors.ts'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import { findMedia, mediaUrl } from '../media.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import {
  chatRecordsOf,
  listedRecords,
  readableRecords,
  readMessages,
  textOf,
  type ChatRecord,
  type ChatRecordMedia,
} from './chatRecords.ts'

const QUEUED_MS = 1000
const IMPORT_MS = 3000
const BEFORE_HIT = 12
const AFTER_HIT = 60

export function chatRecordRoutes(world: World) {
  const records = chatRecordsOf(world)
  const find = (c: Context<SignedIn>): ChatRecord => {
    const record = readableRecords(world, c.var.userId).find(({ id }) => id === c.req.param('id'))
    if (!record) throw notFound('聊天记录')
    return record
  }
  const findReady = (c: Context<SignedIn>): ChatRecord => {
    const record = find(c)
    if (record.status === 'pending') throw new ApiError(409, '聊天记录正在整理中', 'PROCESSING')
    return record
  }
  const statusOf = ({ status, beganAt }: ChatRecord) =>
    status === 'pending' && Date.now() >= beganAt + QUEUED_MS * world.pace ? 'processing' : status
  const describe = (record: ChatRecord) => {
    const { beganAt: _, dueAt: _due, userId: _owner, ...shown } = record
    return { ...shown, status: statusOf(record) }
  }
  const describeMedium = (c: Context, media: ChatRecordMedia) => {
    const url = media.fileId && mediaUrl(world, c, media.fileId)
    return { ...media, url, thumbUrl: media.kind === 'image' ? url : undefined }
  }

  return new Hono<SignedIn>()
    .post('/import', async (c) => {
      const { fileIds } = await readBody(c)
      const sources = [...new Set(findMedia(world, c.var.userId, fileIds).map(({ id }) => id))].sort()
      if (!sources.length) throw badRequest('没有可以整理的来源文件')
      const beganAt = Date.now()
      const begin = { status: 'pending', error: null, beganAt, dueAt: beganAt + IMPORT_MS * world.pace } as const
      const known = records.all(c.var.userId).find((each) => each.sources.join() === sources.join())
      if (known) return c.json(describe(known.status === 'failed' ? records.update(known, begin) : known))
      const empty = { title: '', participants: [], messageCount: 0, mediaCount: 0, startAt: null, endAt: null }
      return c.json(describe(records.insert(c.var.userId, { ...empty, ...begin, sources, truncated: false })), 201)
    })
    .get('/summaries', (c) => {
      const all = readableRecords(world, c.var.userId)
      const items = asText(c.req.query('fileIds'))
        .split(',')
        .flatMap((fileId) => {
          const record = all.find(({ sources }) => sources.includes(fileId))
          if (!record) return []
          const { id: recordId, title, messageCount, mediaCount, participants, startAt, endAt } = record
          const facts = { title, messageCount, mediaCount, participants, startAt, endAt }
          return { fileId, recordId, status: statusOf(record), ...facts }
        })
      return c.json({ items })
    })
    .get('/', async (c) => {
      const query = asText(c.req.query('q')).toLowerCase()
      const cursor = c.req.query('cursor')
      const limit = readNumber(c, 'limit', 20, 100) || 20
      const placeOf = ({ createdAt, id }: ChatRecord) => `${createdAt} ${id}`
      const rest = listedRecords(world, c.var.userId)
        .sort((a, b) => (placeOf(a) < placeOf(b) ? 1 : -1))
        .filter((record) => !cursor || placeOf(record) < cursor)
      const found: ChatRecord[] = []
      for (const record of rest) {
        if (found.length > limit) break
        if (!query || (await isAbout(record, query))) found.push(record)
      }
      const items = found.slice(0, limit)
      return c.json({
        items: items.map(describe),
        nextCursor: found.length > limit ? placeOf(items.at(-1)!) : null,
      })
    })
    .get('/:id', (c) => c.json(describe(find(c))))
    .get('/:id/messages', async (c) => {
      const messages = await readMessages(world, findReady(c).id)
      const before = readNumber(c, 'cursor', Infinity, Infinity)
      const limit = readNumber(c, 'limit', 40, 200) || 40
      const older = messages.filter(({ seq }) => seq < before)
      const items = older.slice(-limit)
      const hasMore = older.length > items.length
      return c.json({
        items: items.map((message) => ({ ...message, media: message.media.map((each) => describeMedium(c, each)) })),
        hasMore,
        nextCursor: hasMore ? items[0]!.seq : null,
      })
    })
    .get('/:id/search', async (c) => {
      const messages = await readMessages(world, findReady(c).id)
      const query = asText(c.req.query('q')).trim().toLowerCase()
      const hits = messages.flatMap((message) => {
        const text = textOf(message)
        const at = query ? text.toLowerCase().indexOf(query) : -1
        if (at < 0) return []
        const { id, seq, sender, sentAt } = message
        const from = Math.max(0, at - BEFORE_HIT)
        return { id, seq, sender, sentAt, text, snippet: (from ? '…' : '') + text.slice(from, at + AFTER_HIT) }
      })
      return c.json({ items: hits.slice(0, readNumber(c, 'limit', 50, 200)) })
    })

  async function isAbout({ id, title }: ChatRecord, query: string): Promise<boolean> {
    if (title.toLowerCase().includes(query)) return true
    return (await readMessages(world, id)).some((message) => textOf(message).toLowerCase().includes(query))
  }
}
