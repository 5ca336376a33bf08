/** What the star graph knows of the user themselves. */
import { Hono } from 'hono'
import { readBody } from '../answers.ts'
import type { SignedIn } from '../session.ts'
import { ownRecord } from '../storage/ownRecord.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

export function userInfoRoutes(world: World) {
  const userInfo = ownRecord<Fields>(world, 'userInfo', {})
  return new Hono<SignedIn>()
    .get('/', (c) => c.json(userInfo.read(c.var.userId)))
    .put('/', async (c) => c.json(userInfo.change(c.var.userId, await readBody(c))))
}
