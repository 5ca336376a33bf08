/** The album: all pictures that the user has uploaded, and the search for them. */
import { Hono, type Context } from 'hono'
import { ApiError, badRequest } from '../http/errors.ts'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import { placeAt } from '../jottings/places.ts'
import { describeMedia, idOfKey, isInFolder, isSigned, mediaOf, type MediaFields } from '../media.ts'
import { searchPiecesOf } from '../memory/findAnswer.ts'
import { findNotDeleted, isNotDeleted } from '../resources/trash.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { readBytes, sendWhole } from './mediaFiles.ts'

const picturesOf = (world: World, userId: string) =>
  mediaOf(world)
    .all(userId)
    .filter((media) => media.type === 'image' && isNotDeleted(media))

/** A photo matches when its texts contain this share of the query: 海边日落 finds 太阳落到海边的山后. */
const FITS = 0.4

export function imageRoutes(world: World) {
  const table = mediaOf(world)
  return new Hono<SignedIn>()
    .get('/', (c) => {
      // The photos are sorted by upload time, because the album groups them by it. If they were sorted by the time of
      // the shot, the same day would appear several times.
      const all = picturesOf(world, c.var.userId)
        .filter((media) => isInFolder(media, c.req.query('folderId')))
        .reverse()
      const pageSize = readNumber(c, 'pageSize', 40) || 40
      const end = (readNumber(c, 'page', 1, Infinity) || 1) * pageSize
      const images = all.slice(end - pageSize, end).map((media) => describeMedia(world, c, media))
      return c.json({ images, total: all.length, totalPages: Math.ceil(all.length / pageSize) })
    })
    .patch('/:id', async (c) => {
      const media = findNotDeleted(table, c.var.userId, c.req.param('id'), '照片')
      const body = await readBody<MediaFields>(c)
      const names = ['locationName', 'shotAt', 'latitude', 'longitude'] as const
      const changes = Object.fromEntries(names.filter((name) => name in body).map((name) => [name, body[name]]))
      return c.json(describeMedia(world, c, table.update(media, changes)))
    })
    .post('/search/by-text', async (c) => {
      const pieces = searchPiecesOf(asText((await readBody(c)).query))
      if (!pieces.length) throw badRequest('请描述你想找的照片')
      const scoreOf = ({ filename, locationName, aiDescription }: MediaFields) => {
        const text = [filename, locationName, aiDescription].join(' ').toLowerCase()
        const share = pieces.filter((piece) => text.includes(piece)).length / pieces.length
        return share < FITS ? 0 : share
      }
      return c.json(searchResults(world, c, scoreOf))
    })
    .post('/search/by-image', async (c) => {
      const [, data] = /^data:image\/[^,]*;base64,(.+)$/s.exec(asText((await readBody(c)).imageUrl)) ?? []
      if (!data) throw badRequest('没有收到图片')
      const sample = Buffer.from(data, 'base64')
      const same = new Set<string>()
      for (const { id, size } of picturesOf(world, c.var.userId))
        if (size === sample.length && sample.equals(await readBytes(world, id))) same.add(id)
      return c.json(searchResults(world, c, ({ id }) => (same.has(id) ? 1 : 0)))
    })
}

function searchResults(world: World, c: Context<SignedIn>, scoreOf: (media: MediaFields & { id: string }) => number) {
  return picturesOf(world, c.var.userId)
    .map((media) => ({ media, score: scoreOf(media) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score)
    .map(({ media, score }) => {
      const { id, url, aiDescription, createdAt } = describeMedia(world, c, media)
      return { id, url, aiDescription, createdAt, score, faces: [] }
    })
}

/** Routes for the picture that is open in the viewer. */
export function pictureServiceRoutes(world: World) {
  const table = mediaOf(world)
  return new Hono<SignedIn>()
    .get('/upload/proxy-image', async (c) => {
      // Only signed URLs of the server's own files are accepted, so that a client can't request anything else.
      const address = URL.canParse(c.req.query('url') ?? '') ? new URL(c.req.query('url')!) : undefined
      const id = idOfKey(address?.pathname ?? '')
      const { searchParams } = address ?? {}
      const isOwn = isSigned(world, id, searchParams?.get('Expires') ?? '', searchParams?.get('Signature') ?? '')
      if (!isOwn) throw new ApiError(403, '不支持这个地址', 'FORBIDDEN')
      const type = mediaOf(world).findOfAnyUser(id)?.mimeType ?? ''
      if (!type.startsWith('image/')) throw badRequest('不是图片')
      return sendWhole(world, c, id, { 'Content-Type': type, 'X-Content-Type-Options': 'nosniff' })
    })
    .post('/upload/ai-location', async (c) => {
      const { fileId, latitude, longitude } = await readBody(c)
      const media = findNotDeleted(table, c.var.userId, asText(fileId), '照片')
      if (!Number(latitude) || !Number(longitude)) throw badRequest('没有收到坐标')
      const locationName = media.locationName || placeAt(latitude, longitude)?.name
      // If no known place is near, nothing is stored. An empty name would mean that the user has removed the place, and
      // the app would never ask for it again.
      if (locationName) table.update(media, { locationName })
      return c.json({ locationName: locationName ?? '' })
    })
    .post('/ai/image/analyze', async (c) => {
      const id = asText((await readBody(c)).imageFileId)
      const find = () => findNotDeleted(table, c.var.userId, id, '照片')
      const { aiDescription } = find()
      if (aiDescription) return c.text(aiDescription)
      const { description } = await world.describeImage(find())
      // Looked up again, because the photo may have become private meanwhile.
      const media = find()
      if (description) table.update(media, { aiDescription: description })
      return c.text(description)
    })
}
