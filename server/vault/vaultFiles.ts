/** Files of the private space: listed, read, moved and deleted. */
import { Hono, type Context } from 'hono'
import { ApiError, badRequest, notFound } from '../http/errors.ts'
import { asText, readBody, readNumber } from '../http/readRequest.ts'
import { allMediaOf, copiesOf, type Media } from '../media.ts'
import { companionOf } from '../media/livePhotos.ts'
import { readBytes, sendWhole } from '../media/mediaFiles.ts'
import { subtitleOf } from '../media/subtitles.ts'
import { deleteFilePermanently, filesWithWords } from '../media/uploadedFiles.ts'
import { isNotDeleted } from '../resources/trash.ts'
import type { SignedIn } from '../session.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import {
  findFile,
  findPrivate,
  hideFile,
  listedFilesOf,
  privateFilesOf,
  readDescription,
  showFile,
} from './privateFiles.ts'
import { pageOfFile, setPagePrivacy } from './privatePages.ts'
import { readVaultPlace } from './vaultFolders.ts'
import { objectUrl, sweepUploads } from './vaultObjects.ts'
import { checkOpenVault } from './vaultTokens.ts'

const OK = { message: 'ok' }

function describeFile(world: World, c: Context, file: Media): object {
  const { id, type, createdAt, size, sealed, coverId } = file
  const companion = companionOf(world, file)
  const known = { id, type, createdAt, size, privacy: true }
  const livePhotoVideo = companion ? describeFile(world, c, companion) : null
  if (sealed) {
    const { encFileKey, encHeader, encMeta, thumbnail } = sealed
    const { encThumbKey, encThumbHeader } = thumbnail ?? {}
    const keys = { encFileKey, encHeader, encMeta, encThumbKey, encThumbHeader }
    return { ...known, ...keys, filename: '', mimeType: '', encVersion: 1, encPending: false, livePhotoVideo }
  }
  const subtitle = subtitleOf(world, file)
  const url = objectUrl(world, c, id)
  return {
    ...readDescription(file as unknown as Fields),
    ...known,
    url,
    thumbnailUrl: type === 'image' ? url : coverId ? objectUrl(world, c, coverId) : null,
    subtitleText: subtitle?.text,
    subtitleSegments: subtitle?.segments,
    encVersion: 0,
    encPending: !!file.isAdopted,
    livePhotoVideo,
  }
}

/**
 * Deletes the file permanently, with the video of a live photo. Returns the ids of the messages that were deleted with
 * it.
 */
export async function deletePrivateFile(world: World, file: Media): Promise<string[]> {
  const companion = companionOf(world, file)
  const gone = companion ? await deletePrivateFile(world, companion) : []
  const { object, thumbnail } = file.sealed ?? {}
  const media = allMediaOf(world)
  for (const name of [object, thumbnail?.object]) if (name) await world.files.remove(name)
  // The copies of a private file in public courses are hidden until the file is public again. That can't happen any
  // more, so they are deleted, too.
  for (const copy of copiesOf(world, file)) {
    media.remove(copy)
    await world.files.remove(copy.id)
  }
  return [...gone, ...(await deleteFilePermanently(world, file.userId, file.id))]
}

/** The login is enough to make a file private. To make it public again, the space must be unlocked. */
export const vaultToggleRoute = (world: World) =>
  new Hono<SignedIn>().post('/files/:id/toggle', async (c) => {
    const { privacy } = await readBody(c)
    if (privacy !== true) checkOpenVault(world, c)
    const file = findFile(world, c.var.userId, c.req.param('id'))
    const page = pageOfFile(world, file)
    if (page) setPagePrivacy(world, page, privacy === true)
    else if (privacy === true) hideFile(world, file)
    else if (file.privacy) showFile(world, file)
    return c.json(OK)
  })

export function vaultFileRoutes(world: World) {
  const media = allMediaOf(world)
  const find = (c: Context<SignedIn>) => findPrivate(world, c.var.userId, c.req.param('id') ?? '')
  return (
    new Hono<SignedIn>()
      .get('/', (c) => {
        const { type, folderId } = c.req.query()
        const isThere = ({ vaultFolderId }: Media) => !folderId || (vaultFolderId ?? 'root') === folderId
        const all = listedFilesOf(world, c.var.userId).filter(
          (file) => isNotDeleted(file) && (!type || file.type === type) && isThere(file),
        )
        const pageSize = readNumber(c, 'pageSize', 20) || 20
        const page = readNumber(c, 'page', 1, Infinity) || 1
        const shown = all.reverse().slice((page - 1) * pageSize, page * pageSize)
        const withWords = filesWithWords(world, c.var.userId)
        return c.json({
          files: shown.map((file) => ({ ...describeFile(world, c, file), hasWords: withWords.has(file.id) })),
          total: all.length,
          page,
          totalPages: Math.ceil(all.length / pageSize),
        })
      })
      .get('/pending', (c) => {
        const pending = privateFilesOf(world, c.var.userId).filter(({ isAdopted, sealed }) => isAdopted && !sealed)
        return c.json(pending.map((file) => describeFile(world, c, file)))
      })
      .patch('/move', async (c) => {
        const { fileIds, folderId } = await readBody(c)
        if (!Array.isArray(fileIds)) throw badRequest('没有选中文件')
        const place = readVaultPlace(world, c.var.userId, folderId)
        const files = privateFilesOf(world, c.var.userId).filter(
          (file) => isNotDeleted(file) && fileIds.includes(file.id),
        )
        // If no file was found, `findPrivate` throws an error that tells the user why.
        if (!files.length) findPrivate(world, c.var.userId, asText(fileIds[0]))
        files.forEach((file) => media.update(file, { vaultFolderId: place }))
        return c.json({ moved: files.length })
      })
      .delete('/:id', async (c) => {
        return c.json({ deletedMessageIds: await deletePrivateFile(world, find(c)) })
      })

      .get('/:id/content', async (c) => {
        const file = find(c)
        if (file.sealed) throw new ApiError(409, '这个文件已经加密', 'VAULT_ENCRYPTED')
        return sendWhole(world, c, file.id, {
          'Content-Type': file.mimeType,
          'Cache-Control': 'no-store',
        })
      })
      .get('/:id/thumbnail', async (c) => {
        const { coverId } = find(c)
        // Only videos have a stored cover. The device makes the thumbnails of pictures.
        if (!coverId) return c.body(null, 204)
        return c.body(await readBytes(world, coverId), 200, {
          'Content-Type': 'image/jpeg',
          'Cache-Control': 'no-store',
        })
      })
      .get('/:id/content/download-url', (c) => {
        const file = find(c)
        return c.json({ url: objectUrl(world, c, file.sealed?.object ?? file.id) })
      })
      .get('/:id/thumbnail/download-url', (c) => {
        const { sealed } = find(c)
        if (!sealed?.thumbnail) throw notFound('缩略图')
        return c.json({ url: objectUrl(world, c, sealed.thumbnail.object) })
      })

      // A device calls this route when it begins to encrypt a file.
      .post('/:id/adopt', (c) => {
        const file = findFile(world, c.var.userId, c.req.param('id'))
        const page = pageOfFile(world, file)
        if (page) {
          // Web pages are only hidden, not encrypted.
          setPagePrivacy(world, page, true)
          return c.json({})
        }
        hideFile(world, file)
        const companion = companionOf(world, file)
        for (const part of [file, companion])
          if (part && !media.find(part.userId, part.id)?.sealed) media.update(part, { isAdopted: true })
        return c.json({ companion: companion && { id: companion.id, encVersion: companion.sealed ? 1 : 0 } })
      })
  )
}

export const vaultMigrationRoutes = (world: World) =>
  new Hono<SignedIn>()
    .get('/migration/status', (c) => {
      const open = privateFilesOf(world, c.var.userId).filter((file) => !file.sealed && isNotDeleted(file))
      const pendingFiles = open.filter(({ isAdopted }) => isAdopted).length
      return c.json({ legacyFiles: open.length - pendingFiles, pendingFiles, needsEncryption: open.length > 0 })
    })
    .post('/gc/run', (c) => {
      sweepUploads(world, Date.now())
      return c.json(OK)
    })
