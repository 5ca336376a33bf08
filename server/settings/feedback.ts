/** Feedback from users. Whoever runs the server reads it in the console. */
import { Hono } from 'hono'
import { badRequest } from '../http/errors.ts'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import { describeMedia, findMedia, remainingMedia } from '../media.ts'
import { findOwn, withoutServerFields } from '../resources/collection.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'

interface Feedback {
  type: string
  content: string
  contact?: string
  status: string
  imageFileIds: string[]
}

export function feedbackRoutes(world: World) {
  const table = world.records.table<Feedback>('feedback')
  return new Hono<SignedIn>()
    .get('/', (c) => {
      const limit = readNumber(c, 'limit', 20)
      const start = (Math.max(readNumber(c, 'page', 1), 1) - 1) * limit
      const records = table.all(c.var.userId).reverse()
      const data = records.slice(start, start + limit).map((record) => {
        const images = remainingMedia(world, c.var.userId, record.imageFileIds)
        return {
          ...record,
          imageFileIds: images.map(({ id }) => id),
          images: images.map((media) => describeMedia(world, c, media)),
        }
      })
      return c.json({ data, total: records.length })
    })
    .post('/', async (c) => {
      const body = withoutServerFields(await readBody<Feedback>(c))
      const content = asText(body.content).trim()
      if (content.length < 5 || content.length > 2000) throw badRequest('反馈内容应为 5 到 2000 个字符')
      const imageFileIds = findMedia(world, c.var.userId, body.imageFileIds).map(({ id }) => id)
      const type = asText(body.type) || 'other'
      // Printed for whoever runs the server, because the feedback isn't sent anywhere else.
      world.print(`意见反馈 ${JSON.stringify({ type, content, contact: body.contact })}`)
      return c.json(table.insert(c.var.userId, { ...body, type, content, imageFileIds, status: 'pending' }), 201)
    })
    .delete('/:id', (c) => {
      table.remove(findOwn(table, c.var.userId, c.req.param('id'), '反馈'))
      return c.json({ message: 'ok' })
    })
}
