/** The workspace that the assistant builds for a user; so far it can only be read. */
import { Hono } from 'hono'
import type { SignedIn } from '../session.ts'
import { ownRecord } from '../storage/ownRecord.ts'
import type { World } from '../World.ts'

export function customWorkspaceRoutes(world: World) {
  const workspace = ownRecord<{ active: object | null; generations: object[] }>(world, 'customWorkspace', {
    active: null,
    generations: [],
  })
  return new Hono<SignedIn>().get('/', (c) => c.json({ id: c.var.userId, ...workspace.read(c.var.userId) }))
}
