/** Skills that a user has written for the assistant. Each is a text with a header that says when to use it. */
import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { badRequest } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { findOwn, insertOnce } from '../resources/collection.ts'
import { officialSkillsOf } from '../resources/officialSkills.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

export interface SkillFields {
  clientId?: string
  slug: string
  name: string
  description: string
  whenToUse?: string
  /** The steps, without the header. */
  body: string
  enabled: boolean
}

/**
 * The greatest length of each text. The keys also decide which fields `readWritten` takes from a
 * request, so a new text field needs an entry here and in `WORDS`.
 */
const LIMITS = { name: 40, description: 500, whenToUse: 300, body: 20_000 } as const
type Written = keyof typeof LIMITS
const WORDS: Readonly<Record<Written, string>> = {
  name: '技能名称',
  description: '技能描述',
  whenToUse: '触发条件',
  body: '技能正文',
}

export const userSkillsOf = (world: World) => world.records.table<SkillFields>('userSkills')

/**
 * Leaves the body out of the answers about a skill. The steps are sent only by the preview route.
 */
const describe = ({ body: _body, ...skill }: SkillFields & Stored) => ({ ...skill, source: 'user' })

/** Writes a skill as text with a YAML header. The values are quoted, so that a colon in them can't break the header. */
function skillText({ name, description, whenToUse, body }: SkillFields): string {
  // Empty fields are dropped, so a skill without `whenToUse` has no `when_to_use` line instead of
  // one that says "undefined".
  const head = Object.entries({ name, description, when_to_use: whenToUse }).filter(([, value]) => value)
  // `JSON.stringify` also escapes line breaks, so each value stays on its own header line.
  return ['---', ...head.map(([key, value]) => `${key}: ${JSON.stringify(value)}`), '---', '', body].join('\n')
}

/**
 * Checks only the fields that are present, so a change may send just one of them. `whenToUse` may
 * be blank, which clears it; the others may not. The text is stored untrimmed, and a name of 40
 * characters passes while one of 41 is refused.
 */
function readWritten(body: Partial<SkillFields>): Partial<Pick<SkillFields, Written>> {
  const written = (Object.keys(LIMITS) as Written[]).filter((field) => body[field] !== undefined)
  return Object.fromEntries(
    written.map((field) => {
      const text = asText(body[field])
      if (field !== 'whenToUse' && !text.trim()) throw badRequest(`请填写${WORDS[field]}`)
      if (text.length > LIMITS[field]) throw badRequest(`${WORDS[field]}最多 ${LIMITS[field]} 个字符`)
      return [field, text]
    }),
  )
}

export function userSkillRoutes(world: World) {
  const table = userSkillsOf(world)
  const find = (userId: string, id: string) => findOwn(table, userId, id, '技能')
  return new Hono<SignedIn>()
    .get('/official', (c) => c.json(officialSkillsOf(world)))
    .get('/', (c) => c.json(table.all(c.var.userId).reverse().map(describe)))
    .post('/', async (c) => {
      const body = await readBody<SkillFields>(c)
      // The inner defaults make a missing name or body fail the check as blank. A missing
      // description isn't checked and stays empty through the outer defaults, although a blank one
      // that is sent is refused.
      const written = { name: '', description: '', body: '', ...readWritten({ name: '', body: '', ...body }) }
      const fields = { clientId: body.clientId, slug: randomUUID(), enabled: body.enabled !== false, ...written }
      return c.json(describe(insertOnce(table, c.var.userId, fields).record), 201)
    })
    .get('/:id/preview', (c) => c.json({ content: skillText(find(c.var.userId, c.req.param('id'))) }))
    .patch('/:id', async (c) => {
      const skill = find(c.var.userId, c.req.param('id'))
      const body = await readBody<SkillFields>(c)
      // Spreading `false` adds nothing, so the switch stays as it is unless the request contains a
      // real boolean. A new skill, in contrast, is on unless `enabled` is exactly `false`.
      const switched = typeof body.enabled === 'boolean' && { enabled: body.enabled }
      return c.json(describe(table.update(skill, { ...readWritten(body), ...switched })))
    })
    .delete('/:id', (c) => {
      table.remove(find(c.var.userId, c.req.param('id')))
      return c.json({ message: 'ok' })
    })
}
