/** Skills that a user has written for the assistant. */
import { randomUUID } from 'node:crypto'
import { Hono } from 'hono'
import { asText } from '../answers.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { collection, findOwn } from './collection.ts'
import { OFFICIAL_SKILLS } from './officialSkills.ts'

export function userSkillRoutes(world: World) {
  const table = world.records.table('userSkills')
  const defaults = () => ({ slug: randomUUID(), enabled: true, version: '1', source: 'user' })
  return new Hono<SignedIn>()
    .get('/official', (c) => c.json(OFFICIAL_SKILLS))
    .get('/:id/preview', (c) => {
      const { body } = findOwn(table, c.var.userId, c.req.param('id'), '技能')
      return c.json({ content: asText(body) })
    })
    .route('/', collection(table, { defaults }))
}
