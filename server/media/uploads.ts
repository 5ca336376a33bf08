/** Files are uploaded as one form, in parts, or directly to a signed URL. All three create the same kind of record. */
import { createHash, randomUUID } from 'node:crypto'
import { Hono, type Context } from 'hono'
import { findShared } from '../groups/groupRecords.ts'
import { ApiError, badRequest, notFound } from '../http/errors.ts'
import { asText, readBody, readForm, readNumber } from '../http/readRequest.ts'
import {
  allMediaOf,
  describeMedia,
  idOfKey,
  isInFolder,
  keyOf,
  mediaOf,
  mediaUrl,
  type Media,
  type MediaFields,
} from '../media.ts'
import { renameFile } from '../messages.ts'
import { findOwn } from '../resources/collection.ts'
import { pictureIdsIn, themesOf } from '../resources/customThemes.ts'
import { diariesOf } from '../resources/diaries.ts'
import { existingFolder } from '../resources/driveFolderTable.ts'
import { findNotDeleted, isNotDeleted, trashRoutes, type Trash } from '../resources/trash.ts'
import { turnIntoWebPage } from '../resources/webPages.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { withCompanion, withoutCompanions } from './livePhotos.ts'
import { readBytes, sendWhole } from './mediaFiles.ts'
import { endUpload, pendingUploadsOf } from './pendingUploads.ts'
import { sizeOfPicture } from './pictures.ts'
import { readSongTags } from './readSongTags.ts'
import { deleteFilePermanently, revisionOf } from './uploadedFiles.ts'
import { missingCovers } from './videoCovers.ts'

const KINDS = ['image', 'audio', 'video', 'file']
const PART_SIZE = 5 * 1024 * 1024
/**
 * Larger HTML files don't become web pages. A web page is a record, and all records must fit into memory, or the server
 * can't start.
 */
const MAX_PAGE_BYTES = 20 * 1024 * 1024

interface UploadRequest {
  type: string
  key: string
  uploadId: string
  filename: string
  mimeType: string
  size: number
  duration: number
  folderId: string | null
  purpose: string
  parts: { partNumber: number; etag: string }[]
}

const PHOTO_FIELDS = ['latitude', 'longitude', 'shotAt', 'cameraMake', 'cameraModel'] as const

/** The photo's metadata, as read by the device that sends it. */
function readPhotoData(text: string): Partial<MediaFields> {
  try {
    const sent = JSON.parse(text) as Partial<MediaFields>
    return Object.fromEntries(PHOTO_FIELDS.filter((name) => sent[name] !== undefined).map((name) => [name, sent[name]]))
  } catch {
    return {}
  }
}

export const fileTrash = (world: World): Trash<MediaFields> => ({
  table: mediaOf(world),
  describe: (media, c) => ({ ...describeMedia(world, c, media), category: media.type }),
  whole: (media) => withCompanion(world, media),
  listed: withoutCompanions,
  isShown: (userId) => {
    const shown = new Set([
      ...diariesOf(world)
        .all(userId)
        .flatMap(({ imageIds }) => imageIds),
      ...themesOf(world).all(userId).flatMap(pictureIdsIn),
    ])
    return ({ id }) => shown.has(id)
  },
  atRestore: ({ userId, folderId }) => ({ folderId: existingFolder(world, userId, folderId) }),
  destroy: async (media) => {
    const { userId, id } = media
    // Files are removed before their records. If the server is killed in between, the trash still lists them, so the
    // user can delete them again.
    for (const each of withCompanion(world, media))
      for (const name of [each.id, each.coverId]) if (name) await world.files.remove(name)
    // Another device may have emptied the trash at the same time.
    return mediaOf(world).find(userId, id) ? deleteFilePermanently(world, userId, id) : []
  },
})

export function uploadRoutes(world: World) {
  const table = mediaOf(world)
  const pending = pendingUploadsOf(world)
  const describe = (media: Media, c: Context) => describeMedia(world, c, media)
  const find = (userId: string, id: string) => findNotDeleted(table, userId, id, '文件')
  /**
   * Also finds files that a friend has shared in a group, and the user's own files in the trash, because messages still
   * show them.
   */
  const findReadable = (userId: string, id: string) =>
    findShared(world, table, userId, id) ?? findOwn(table, userId, id, '文件')
  const routes = new Hono<SignedIn>()

  const findPending = (userId: string, id: string, kind: 'direct' | 'multipart') => {
    const upload = pending.find(userId, id)
    if (upload?.kind !== kind) throw notFound('上传任务')
    return upload
  }

  /** Creates the record of a file whose content is already stored. */
  const keep = async (userId: string, id: string, size: number, body: Partial<UploadRequest>) => {
    const { filename = '', mimeType = '' } = body
    const type = KINDS.includes(body.type ?? '') ? body.type! : 'file'
    // If the folder was deleted during the upload, the file goes to the top level.
    const folderId = existingFolder(world, userId, body.folderId)
    const media = table.insert(userId, {
      id,
      type,
      filename: filename || '未命名',
      size,
      mimeType: mimeType || 'application/octet-stream',
      duration: body.duration ?? null,
      folderId,
      purpose: body.purpose ?? null,
      ...(type === 'image' && (await sizeOfPicture(await readBytes(world, id)))),
      ...(type === 'audio' && body.purpose !== 'recording' && (await readSongTags(world, id))),
    })
    const isPage = /\.html?$/i.test(filename) || mimeType.startsWith('text/html')
    if (type !== 'file' || !isPage || size > MAX_PAGE_BYTES) return media
    return turnIntoWebPage(world, media, await readBytes(world, id))
  }
  const keepFormFile = async (c: Context<SignedIn>, type: string, field: string, form: FormData) => {
    const file = form.get(field)
    if (!(file instanceof File)) throw badRequest('没有收到文件')
    const text = (name: string) => asText(form.get(name)) || undefined
    const id = randomUUID()
    await world.files.write(id, new Uint8Array(await file.arrayBuffer()))
    const media = await keep(c.var.userId, id, file.size, {
      type,
      filename: file.name,
      mimeType: file.type,
      duration: text('duration') ? Number(text('duration')) : undefined,
      folderId: text('folderId'),
      purpose: text('purpose'),
    })
    const photoData = text('exif')
    return photoData ? table.update(media, readPhotoData(photoData)) : media
  }

  for (const kind of KINDS)
    routes.post(`/${kind}`, async (c) =>
      c.json(describe(await keepFormFile(c, kind, 'file', await readForm(c)), c), 201),
    )
  routes.post('/live-photo', async (c) => {
    const form = await readForm(c)
    const image = await keepFormFile(c, 'image', form.has('image') ? 'image' : 'file', form)
    const video = await keepFormFile(c, 'video', 'video', form)
    table.update(image, { livePhotoVideoId: video.id })
    return c.json({ image: describe(table.find(c.var.userId, image.id)!, c), video: describe(video, c) }, 201)
  })

  routes.post('/direct/initiate', async (c) => {
    const { mimeType = 'application/octet-stream' } = await readBody<UploadRequest>(c)
    const { id } = pending.insert(c.var.userId, { kind: 'direct', parts: [] })
    return c.json({ url: mediaUrl(world, c, id, 'put ', 1), contentType: mimeType, key: keyOf(id) })
  })
  routes.post('/direct/complete', async (c) => {
    const body = await readBody<UploadRequest>(c)
    const upload = findPending(c.var.userId, idOfKey(asText(body.key)), 'direct')
    const size = await world.files.size(upload.id)
    if (size === undefined) throw notFound('文件')
    if (size !== body.size) throw badRequest('文件不完整，请重新上传')
    const media = await keep(c.var.userId, upload.id, size, body)
    await endUpload(world, upload)
    return c.json(describe(media, c), 201)
  })

  routes.post('/multipart/initiate', (c) => {
    const { id } = pending.insert(c.var.userId, { kind: 'multipart', parts: [] })
    return c.json({ uploadId: id, key: keyOf(id), partSize: PART_SIZE })
  })
  routes.post('/multipart/part', async (c) => {
    const form = await readForm(c)
    const upload = findPending(c.var.userId, asText(form.get('uploadId')), 'multipart')
    const number = Number(form.get('partNumber'))
    const chunk = form.get('chunk')
    if (!Number.isInteger(number) || number < 1 || !(chunk instanceof File)) throw badRequest('分片不正确')
    const bytes = new Uint8Array(await chunk.arrayBuffer())
    await world.files.write(`${upload.id}.${number}`, bytes)
    const { parts } = findPending(c.var.userId, upload.id, 'multipart')
    pending.update(upload, { parts: [...new Set([...parts, number])] })
    return c.json({ etag: createHash('md5').update(bytes).digest('hex') })
  })
  routes.post('/multipart/complete', async (c) => {
    const body = await readBody<UploadRequest>(c)
    const upload = findPending(c.var.userId, asText(body.uploadId), 'multipart')
    // Sorted, because the app lists the parts in the order in which they arrived.
    const parts = (body.parts ?? []).sort((a, b) => a.partNumber - b.partNumber)
    let size = 0
    async function* join() {
      for (const { partNumber, etag } of parts) {
        const bytes = await readBytes(world, `${upload.id}.${Number(partNumber)}`)
        if (createHash('md5').update(bytes).digest('hex') !== etag) throw badRequest('文件不完整，请重新上传')
        size += bytes.length
        yield bytes
      }
      if (size !== body.size) throw badRequest('文件不完整，请重新上传')
    }
    await world.files.write(upload.id, join())
    const media = await keep(c.var.userId, upload.id, size, body)
    await endUpload(world, upload)
    return c.json(describe(media, c), 201)
  })
  routes.post('/multipart/abort', async (c) => {
    const upload = findPending(c.var.userId, asText((await readBody<UploadRequest>(c)).uploadId), 'multipart')
    await endUpload(world, upload)
    return c.json({ message: 'ok' })
  })

  for (const kind of KINDS)
    routes.get(`/${kind}s`, (c) => {
      const all = withoutCompanions(table.all(c.var.userId).filter(isNotDeleted))
        .filter((media) => media.type === kind && !media.webPage)
        .filter((media) => isInFolder(media, c.req.query('folderId')))
      const pageSize = readNumber(c, 'pageSize', 20) || 20
      const page = readNumber(c, 'page', 1, Infinity) || 1
      const shown = all.reverse().slice((page - 1) * pageSize, page * pageSize)
      // The drive shows whether 小汐 or the user has written a document.
      const typeOf = ({ type, purpose }: Media) => (purpose === 'office-doc' ? purpose : type)
      const list = { [`${kind}s`]: shown.map((media) => ({ ...describe(media, c), type: typeOf(media) })) }
      const covers = kind === 'video' && { thumbnailBackfill: missingCovers(world, c.var.userId) }
      return c.json({ ...list, ...covers, total: all.length, page, totalPages: Math.ceil(all.length / pageSize) })
    })
  for (const kind of KINDS)
    routes.get(`/${kind}s/:id`, (c) => c.json(describe(find(c.var.userId, c.req.param('id')), c)))
  // Deletes the file permanently, together with the messages that showed only this file.
  routes.delete('/:id', async (c, next) => {
    if (c.req.query('hard') !== 'true') return next()
    const { id, privacy } = findOwn(allMediaOf(world), c.var.userId, c.req.param('id'), '文件')
    if (privacy) throw new ApiError(409, '这个文件在隐私空间里，请到那里删除', 'FILE_PRIVATE')
    return c.json({ deletedMessageIds: await deleteFilePermanently(world, c.var.userId, id) })
  })
  routes.route('/', trashRoutes(fileTrash(world)))
  routes.get('/:id/url', (c) => c.json({ url: mediaUrl(world, c, findReadable(c.var.userId, c.req.param('id')).id) }))
  routes.get('/:id/content', async (c) => {
    const media = findReadable(c.var.userId, c.req.param('id'))
    const headers: Record<string, string> = { 'Content-Type': media.mimeType }
    // The app sends this header when the user has agreed to delete or download the file. The returned hash shows
    // whether the content has changed since.
    if (c.req.header('X-Velmorine-Revision')) {
      headers['X-Velmorine-Revision'] = await revisionOf(world, media.id)
      headers['Content-Disposition'] = `attachment; filename*=UTF-8''${encodeURIComponent(media.filename)}`
    }
    return sendWhole(world, c, media.id, headers)
  })
  routes.patch('/:id/rename', async (c) => {
    const { filename, name } = await readBody(c)
    const media = find(c.var.userId, c.req.param('id'))
    return c.json(describe(renameFile(world, media, asText(filename) || asText(name) || media.filename), c))
  })
  return routes
}
