/** Sends and stores the content of files through signed URLs. Players can request a range of a file. */
import { Hono, type Context } from 'hono'
import { ApiError, notFound } from '../http/errors.ts'
import { asText } from '../http/readRequest.ts'
import { idOfKey, isSigned, mediaOf, mediaUrl, wantsSmallPicture } from '../media.ts'
import { findOwn } from '../resources/collection.ts'
import { isNotDeleted } from '../resources/trash.ts'
import { readPictureKey } from '../resources/webPages.ts'
import { requireUser, type SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { readSmallPicture } from './pictures.ts'

export async function readBytes(world: World, id: string): Promise<Uint8Array<ArrayBuffer>> {
  const bytes = await world.files.read(id)
  if (!bytes) throw notFound('文件')
  return bytes
}

/** Reads a file as a stream, because it may be too large for memory. */
export async function readChunks(world: World, id: string): Promise<ReadableStream<Uint8Array>> {
  if ((await world.files.size(id)) === undefined) throw notFound('文件')
  return world.files.stream(id)
}

export async function sendWhole(world: World, c: Context, id: string, headers: Record<string, string>) {
  const pieces = await readChunks(world, id)
  return c.body(pieces, 200, { ...headers, 'Content-Length': String(await world.files.size(id)) })
}

/** The URL of a file changes every day, so caching for longer is useless. */
const CACHING = 'max-age=86400'
const expired = () => new ApiError(403, '链接已失效', 'URL_EXPIRED')

/**
 * Sends a file, or the range that a player requests. `caching` says how long a browser may use it without asking again.
 */
export async function sendFile(world: World, c: Context, id: string, caching = CACHING): Promise<Response> {
  const size = await world.files.size(id)
  if (size === undefined) throw notFound('文件')
  const type = mediaOf(world).findOfAnyUser(id)?.mimeType ?? 'application/octet-stream'
  const range = readRange(c.req.header('Range'), size)
  if (range === 'outside') return c.body(null, 416, { 'Content-Range': `bytes */${size}` })
  const headers = headersOf(type, caching)
  if (!range) return c.body(world.files.stream(id), 200, { ...headers, 'Content-Length': String(size) })
  const [first, last] = range
  return c.body(world.files.stream(id, first, last), 206, {
    ...headers,
    'Content-Length': String(last - first + 1),
    'Content-Range': `bytes ${first}-${last}/${size}`,
  })
}

function headersOf(type: string, caching: string) {
  return {
    'Content-Type': type,
    'Accept-Ranges': 'bytes',
    'Cache-Control': `private, ${caching}`,
    // Uploaded files have the same origin as the app, so no script in them may run.
    'Content-Security-Policy': "sandbox; default-src 'none'; style-src 'unsafe-inline'",
    'X-Content-Type-Options': 'nosniff',
  }
}

export function mediaFileRoutes(world: World) {
  return new Hono()
    .get('/:id', async (c) => {
      const id = c.req.param('id')
      if (!isSigned(world, id, c.req.query('Expires'), c.req.query('Signature'))) throw expired()
      const small = wantsSmallPicture(c) && (await readSmallPicture(world, id))
      return small ? c.body(small, 200, headersOf('image/webp', CACHING)) : sendFile(world, c, id)
    })
    .put('/:id', async (c) => {
      const id = c.req.param('id')
      if (!isSigned(world, `put ${id}`, c.req.query('Expires'), c.req.query('Signature'))) throw expired()
      await world.files.write(id, c.req.raw.body ?? new Uint8Array())
      return c.body(null, 200)
    })
}

/**
 * Sends the pictures in web pages. The browser loads them without the sign-in token, so the key of each picture
 * contains a signature instead.
 */
export function textPictureRoutes(world: World) {
  const routes = new Hono()
  // The app's base URL may already end in /api. Then the path of a request contains /api twice.
  routes.on('GET', ['/oss/image', '/api/oss/image'], (c) => {
    const media = readPictureKey(world, asText(c.req.query('key')))
    if (media?.type !== 'image' || !isNotDeleted(media)) throw notFound('图片')
    // The server sends the picture itself. If it redirected to the signed URL of the picture, that URL would still work
    // for weeks after the page was deleted.
    return sendFile(world, c, media.id, 'no-cache')
  })
  return routes
}

/** Signs new URLs for files whose old one has expired. */
export function signUrlRoutes(world: World) {
  return new Hono<SignedIn>().use(requireUser(world)).get('/sign-url', (c) => {
    const { id } = findOwn(mediaOf(world), c.var.userId, idOfKey(asText(c.req.query('key'))), '文件')
    return c.json({ url: mediaUrl(world, c, id) })
  })
}

/** The first and last byte that are requested. A request for several ranges gets the whole file. */
function readRange(header: string | undefined, size: number): [number, number] | 'outside' | undefined {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? []
  if (!first && !last) return undefined
  const start = first ? Number(first) : Math.max(size - Number(last), 0)
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1
  return start < size && start <= end ? [start, end] : 'outside'
}
