/** The album: all pictures that the user uploaded. */
import { Hono } from 'hono'
import { readBody, readNumber } from '../answers.ts'
import { describeMedia, mediaOf, type MediaFields } from '../media.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { findLiving, isLiving } from './trash.ts'

export function imageRoutes(world: World) {
  const table = mediaOf(world)
  return new Hono<SignedIn>()
    .get('/', (c) => {
      const all = table.all(c.var.userId).filter((media) => media.type === 'image' && isLiving(media))
      const takenAt = ({ shotAt, createdAt }: (typeof all)[number]) => new Date(shotAt || createdAt).getTime()
      const pageSize = readNumber(c, 'pageSize', 40) || 40
      const end = (readNumber(c, 'page', 1, Infinity) || 1) * pageSize
      const shown = all.sort((a, b) => takenAt(b) - takenAt(a)).slice(end - pageSize, end)
      const images = shown.map((media) => describeMedia(world, c, media))
      return c.json({ images, total: all.length, totalPages: Math.ceil(all.length / pageSize) })
    })
    .patch('/:id', async (c) => {
      const media = findLiving(table, c.var.userId, c.req.param('id'), '照片')
      const body = await readBody<MediaFields>(c)
      const names = ['locationName', 'shotAt', 'latitude', 'longitude'] as const
      const changes = Object.fromEntries(names.filter((name) => name in body).map((name) => [name, body[name]]))
      return c.json(describeMedia(world, c, table.update(media, changes)))
    })
}
