/** What the assistant remembers about a user permanently. */
import { Hono } from 'hono'
import { badRequest } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { findOwn, insertOnce } from '../resources/collection.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

interface Memory {
  clientId?: string
  content: string
  kind: string
  pinned: boolean
  importance: number
  source: string
}

const MAX_CHARACTERS = 1000
const KINDS = ['fact', 'preference', 'plan', 'relation', 'other']

export const memoriesOf = (world: World) => world.records.table<Memory>('memories')

const MAX_IN_PROMPT = 100

/** What a model always knows about the user. Memories without 每轮都带上 are left out. */
export function memoriesPrompt(world: World, userId: string): string {
  const known = memoriesOf(world)
    .all(userId)
    .filter(({ pinned }) => pinned)
    .slice(-MAX_IN_PROMPT)
    .map(({ content }) => `- ${content}`)
  return known.length ? `用户让你长期记住的事：\n${known.join('\n')}` : ''
}

function kindOf(text: string): string {
  if (/喜欢|讨厌|习惯|不吃|不要|爱/.test(text)) return 'preference'
  if (/打算|计划|明年|下周|准备/.test(text)) return 'plan'
  return /妈|爸|朋友|同事|孩子|爱人/.test(text) ? 'relation' : 'fact'
}

/** A memory of something that the user has said in the chat. */
export const newMemory = (text: string): Memory => ({
  content: text.slice(0, MAX_CHARACTERS),
  kind: kindOf(text),
  pinned: true,
  importance: 5,
  source: 'chat',
})

function readFields({ content, kind, pinned }: Partial<Memory>): Partial<Memory> {
  const text = asText(content).trim()
  if (content !== undefined && !text) throw badRequest('记忆不能为空')
  if (text.length > MAX_CHARACTERS) throw badRequest(`最多 ${MAX_CHARACTERS} 字`)
  if (kind !== undefined && !KINDS.includes(kind)) throw badRequest('没有这种记忆')
  return {
    ...(content !== undefined && { content: text }),
    ...(kind !== undefined && { kind }),
    ...(pinned !== undefined && { pinned: pinned === true }),
  }
}

export function memoryRoutes(world: World) {
  const table = memoriesOf(world)
  const byWeight = (a: Memory & Stored, b: Memory & Stored) =>
    Number(b.pinned) - Number(a.pinned) || b.importance - a.importance || b.updatedAt.localeCompare(a.updatedAt)
  const find = (userId: string, id: string) => findOwn(table, userId, id, '记忆')
  return new Hono<SignedIn>()
    .get('/', (c) => c.json(table.all(c.var.userId).sort(byWeight)))
    .post('/', async (c) => {
      const body = await readBody<Memory>(c)
      const own = { importance: 5, source: 'manual', clientId: body.clientId }
      const fields = {
        content: '',
        kind: 'fact',
        pinned: true,
        ...readFields({ ...body, content: asText(body.content) }),
      }
      return c.json(insertOnce(table, c.var.userId, { ...fields, ...own }).record, 201)
    })
    .patch('/:id', async (c) =>
      c.json(table.update(find(c.var.userId, c.req.param('id')), readFields(await readBody<Memory>(c)))),
    )
    .delete('/:id', (c) => {
      table.remove(find(c.var.userId, c.req.param('id')))
      return c.json({ message: 'ok' })
    })
}
