/** Files of the private space: listed, read, encrypted by a device, and given back by one. */
import { randomUUID } from 'node:crypto'
import { Hono, type Context } from 'hono'
import { Crc64Xz } from '../../src/vault/cipher/Crc64Xz.ts'
import { asText, badRequest, notFound, readBody, readNumber, Refusal } from '../answers.ts'
import { allMediaOf, type Media, type SealedFile } from '../media.ts'
import { driveFoldersOf } from '../resources/driveFolderTable.ts'
import { readBytes } from '../resources/mediaFiles.ts'
import { isLiving } from '../resources/trash.ts'
import { deleteFileForGood } from '../resources/uploadedFiles.ts'
import { subtitlesOf } from '../resources/videos.ts'
import type { SignedIn } from '../session.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { showWords } from './hiddenWords.ts'
import {
  companionOf,
  findFile,
  findPrivate,
  hideFile,
  listedFilesOf,
  NOTHING_KNOWN,
  OPEN,
  privateFilesOf,
  readDescription,
  showFile,
} from './privateFiles.ts'
import { pageOfFile, setPagePrivacy } from './privatePages.ts'
import { readVaultPlace } from './vaultFolders.ts'
import {
  abandonUpload,
  finishUpload,
  objectUrl,
  removeParts,
  sweepUploads,
  thumbnailOf,
  uploadUrl,
  vaultUploadsOf,
  type VaultUpload,
} from './vaultObjects.ts'
import { checkOpenVault } from './vaultTokens.ts'

type Kind = VaultUpload['kind']

const OK = { message: 'ok' }
const MOST_PARTS = 10_000

const subtitleOf = (world: World, { userId, id }: Media) =>
  subtitlesOf(world)
    .all(userId)
    .find(({ videoId }) => videoId === id)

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

/** For good, with the video of a live photo. Gives back which messages went with it. */
export async function deletePrivateFile(world: World, file: Media): Promise<string[]> {
  const companion = companionOf(world, file)
  const gone = companion ? await deletePrivateFile(world, companion) : []
  const { object, thumbnail } = file.sealed ?? {}
  for (const name of [object, thumbnail?.object]) if (name) await world.files.remove(name)
  return [...gone, ...(await deleteFileForGood(world, file.userId, file.id))]
}

/** A file goes in with the login alone. Out of it comes nothing while the space is locked. */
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
  const uploads = vaultUploadsOf(world)
  const find = (c: Context<SignedIn>) => findPrivate(world, c.var.userId, c.req.param('id') ?? '')
  /** Those of this device, the newest first. */
  const uploadsHere = (c: Context<SignedIn>) =>
    uploads
      .all(c.var.userId)
      .filter(({ fileId, sessionId }) => fileId === c.req.param('id') && sessionId === c.var.sessionId)
      .filter(({ isAbandoned }) => !isAbandoned)
      .reverse()
  const findUpload = (c: Context<SignedIn>, kind: Kind, uploadId: unknown) => {
    const upload = uploadsHere(c).find((each) => each.id === uploadId && each.kind === kind)
    if (!upload) throw notFound('上传任务')
    return upload
  }
  const completed = (c: Context<SignedIn>, kind?: Kind) =>
    uploadsHere(c).find((upload) => upload.plainSha256 && !upload.drops && (!kind || upload.kind === kind))

  /** Puts the parts together, and tests that they are what the device has sent. */
  async function join(upload: VaultUpload, body: Fields, size: unknown, crc: unknown) {
    const numbers = (Array.isArray(body.parts) ? (body.parts as { partNumber: number }[]) : [])
      .map(({ partNumber }) => Number(partNumber))
      .sort((one, other) => one - other)
    const sum = new Crc64Xz()
    const parts: Uint8Array[] = []
    for (const number of numbers) {
      const part = await readBytes(world, `${upload.id}.${number}`)
      sum.update(part)
      parts.push(part)
    }
    const bytes = Buffer.concat(parts)
    if (bytes.length !== size || sum.digestDecimal() !== crc) throw badRequest('文件不完整，请重新上传')
    await world.files.write(upload.id, bytes)
  }

  async function readThumbnail(upload: VaultUpload, body: Fields): Promise<SealedFile['thumbnail']> {
    if (!body.encThumbKey) return undefined
    const object = thumbnailOf(upload)
    const bytes = await readBytes(world, object)
    const isWhole =
      bytes.length === body.encThumbSize && new Crc64Xz().update(bytes).digestDecimal() === body.encThumbCrc64
    if (!isWhole) throw badRequest('缩略图不完整，请重新上传')
    return { object, encThumbKey: asText(body.encThumbKey), encThumbHeader: asText(body.encThumbHeader) }
  }

  /** Bytes, key and description change over in one step. */
  function seal(file: Media, upload: VaultUpload) {
    const cover = media.find(file.userId, file.coverId ?? '')
    const subtitle = subtitleOf(world, file)
    uploads.update(upload, { drops: [file.id, ...(cover ? [cover.id] : [])] })
    const forgotten = { ...NOTHING_KNOWN, coverId: undefined, coverDueAt: undefined, isAdopted: undefined }
    media.update(file, { ...forgotten, filename: '', size: file.size, sealed: upload.sealed })
    if (cover) media.remove(cover)
    if (subtitle) subtitlesOf(world).remove(subtitle)
    world.records.eraseTraces()
  }

  async function open(file: Media, upload: VaultUpload) {
    const cover = await world.files.read(thumbnailOf(upload))
    const coverId = cover && randomUUID()
    if (coverId) await world.files.write(coverId, cover)
    const latest = uploads.find(upload.userId, upload.id)
    const now = media.find(file.userId, file.id)
    // It was given up meanwhile, or another device was faster.
    if (!latest || latest.isAbandoned || !now?.sealed) return coverId && world.files.remove(coverId)
    const { object, thumbnail } = now.sealed
    const meta = JSON.parse(upload.meta!) as Fields
    uploads.update(upload, {
      drops: [object, ...(thumbnail ? [thumbnail.object] : []), thumbnailOf(upload), upload.id],
    })
    const folderId = driveFoldersOf(world).find(now.userId, now.folderId ?? '')?.id ?? null
    const opened = media.update(now, { ...readDescription(meta), ...OPEN, folderId, coverId })
    showWords(world, opened)
    if (coverId) {
      const fields = { type: 'thumbnail', filename: 'cover', mimeType: 'image/jpeg', size: cover.length }
      media.insert(now.userId, { id: coverId, ...fields })
    }
    if (meta.subtitleText) {
      const segments = (meta.subtitleSegments as object[] | undefined) ?? []
      subtitlesOf(world).insert(now.userId, { videoId: now.id, text: asText(meta.subtitleText), segments })
    }
  }

  const routes = new Hono<SignedIn>()
    .get('/', (c) => {
      const { type, folderId } = c.req.query()
      const isThere = ({ vaultFolderId }: Media) => !folderId || (vaultFolderId ?? 'root') === folderId
      const all = listedFilesOf(world, c.var.userId).filter(
        (file) => isLiving(file) && (!type || file.type === type) && isThere(file),
      )
      const pageSize = readNumber(c, 'pageSize', 20) || 20
      const page = readNumber(c, 'page', 1, Infinity) || 1
      const shown = all.reverse().slice((page - 1) * pageSize, page * pageSize)
      return c.json({
        files: shown.map((file) => describeFile(world, c, file)),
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
      const files = fileIds.map((id) => findPrivate(world, c.var.userId, asText(id)))
      files.forEach((file) => media.update(file, { vaultFolderId: place }))
      return c.json({ moved: files.length })
    })
    .delete('/:id', async (c) => {
      return c.json({ deletedMessageIds: await deletePrivateFile(world, find(c)) })
    })

    // What lies there
    .get('/:id/content', async (c) => {
      const file = find(c)
      if (file.sealed) throw new Refusal(409, '这个文件已经加密', 'VAULT_ENCRYPTED')
      return c.body(await readBytes(world, file.id), 200, {
        'Content-Type': file.mimeType,
        'Cache-Control': 'no-store',
      })
    })
    .get('/:id/thumbnail', async (c) => {
      const { coverId } = find(c)
      // Pictures have none here: their device makes one.
      if (!coverId) return c.body(null, 204)
      return c.body(await readBytes(world, coverId), 200, { 'Content-Type': 'image/jpeg', 'Cache-Control': 'no-store' })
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
    .get('/:id/staged-download-url', (c) => {
      const upload = completed(c)
      if (!upload) throw notFound('上传')
      return c.json({ url: objectUrl(world, c, upload.id) })
    })

    // On its way
    .post('/:id/adopt', (c) => {
      const file = findFile(world, c.var.userId, c.req.param('id'))
      const page = pageOfFile(world, file)
      if (page) {
        // Web pages are hidden and not encrypted.
        setPagePrivacy(world, page, true)
        return c.json({})
      }
      hideFile(world, file)
      const companion = companionOf(world, file)
      for (const part of [file, companion])
        if (part && !media.find(part.userId, part.id)?.sealed) media.update(part, { isAdopted: true })
      return c.json({ companion: companion && { id: companion.id, encVersion: companion.sealed ? 1 : 0 } })
    })
    .post('/:id/encrypt/thumb-url', (c) => {
      const upload = uploadsHere(c).find(({ kind }) => kind === 'encrypt')
      if (!upload) throw notFound('上传任务')
      return c.json({ url: uploadUrl(world, c, thumbnailOf(upload)) })
    })

  for (const kind of ['encrypt', 'release'] as const)
    routes
      .post(`/:id/${kind}/initiate`, (c) => {
        const file = find(c)
        // Another device, or another tab, was faster.
        if (kind === 'encrypt' && file.sealed) throw new Refusal(409, '这个文件已经加密', 'VAULT_ENCRYPTED')
        if (kind === 'release' && !file.sealed) throw new Refusal(409, '这个文件没有加密', 'VAULT_NOT_ENCRYPTED')
        const { sessionId, userId } = c.var
        const { id } = uploads.insert(userId, { fileId: file.id, kind, sessionId, partCount: 0 })
        return c.json({ key: `vault/${id}`, uploadId: id })
      })
      .post(`/:id/${kind}/upload-urls`, async (c) => {
        const { uploadId, partNumbers } = await readBody(c)
        const upload = findUpload(c, kind, uploadId)
        const isNumber = (part: unknown) => Number.isInteger(part) && Number(part) > 0 && Number(part) <= MOST_PARTS
        if (!Array.isArray(partNumbers) || !partNumbers.every(isNumber)) throw badRequest('分片不正确')
        const numbers = partNumbers as number[]
        uploads.update(upload, { partCount: Math.max(upload.partCount, ...numbers) })
        const urlOf = (partNumber: number) => uploadUrl(world, c, `${upload.id}.${partNumber}`)
        return c.json({ urls: numbers.map((partNumber) => ({ partNumber, url: urlOf(partNumber) })) })
      })
      .post(`/:id/${kind}/complete`, async (c) => {
        const body = await readBody(c)
        const upload = findUpload(c, kind, body.uploadId)
        // Its answer was lost.
        if (upload.plainSha256) return c.json(OK)
        const plainSha256 = asText(body.plainSha256)
        if (!/^[0-9a-f]{64}$/.test(plainSha256)) throw badRequest('缺少校验值')
        if (kind === 'encrypt') {
          const [encFileKey, encHeader, encMeta] = [body.encFileKey, body.encHeader, body.encMeta].map(asText)
          if (!encFileKey || !encHeader || !encMeta) throw badRequest('缺少文件密钥')
          await join(upload, body, body.expectedCipherSize, body.cipherCrc64)
          const thumbnail = await readThumbnail(upload, body)
          uploads.update(upload, {
            plainSha256,
            sealed: { object: upload.id, encFileKey, encHeader, encMeta, thumbnail },
          })
        } else {
          const meta = JSON.parse(asText(body.meta)) as Fields
          await join(upload, body, body.expectedSize, body.plainCrc64)
          // Pictures stand in lists themselves.
          if (find(c).type === 'video' && body.thumbCipher)
            await world.files.write(thumbnailOf(upload), Buffer.from(asText(body.thumbCipher), 'base64'))
          uploads.update(upload, { plainSha256, meta: JSON.stringify(meta) })
        }
        await removeParts(world, upload)
        return c.json(OK)
      })
      .post(`/:id/${kind}/verify`, async (c) => {
        const { plainSha256 } = await readBody(c)
        // From here to the change nothing else may come between.
        const current = () => findFile(world, c.var.userId, c.req.param('id'))
        const isDone = () => (kind === 'encrypt' ? !!current().sealed : !current().privacy)
        const upload = completed(c, kind)
        if (upload && upload.plainSha256 !== plainSha256) throw badRequest('校验值不一致')
        if (upload && !isDone() && current().privacy)
          await (kind === 'release' ? open(current(), upload) : seal(current(), upload))
        const latest = upload && uploads.find(upload.userId, upload.id)
        if (latest?.drops) await finishUpload(world, latest)
        // Another device was faster.
        else if (latest) await abandonUpload(world, latest)
        // Without an upload this is a question asked again, whose answer was lost.
        if (!isDone()) throw new Refusal(409, '没有等待校验的上传', 'VAULT_NOT_STAGED')
        return c.json(OK)
      })
      .post(`/:id/${kind}/abort`, async (c) => {
        const { uploadId } = await readBody(c)
        for (const upload of uploadsHere(c))
          if (upload.kind === kind && (!uploadId || upload.id === uploadId)) await abandonUpload(world, upload)
        return c.json(OK)
      })
  return routes
}

export const vaultMigrationRoutes = (world: World) =>
  new Hono<SignedIn>()
    .get('/migration/status', (c) => {
      const open = privateFilesOf(world, c.var.userId).filter((file) => !file.sealed && isLiving(file))
      const pendingFiles = open.filter(({ isAdopted }) => isAdopted).length
      return c.json({ legacyFiles: open.length - pendingFiles, pendingFiles, needsEncryption: open.length > 0 })
    })
    .post('/gc/run', (c) => {
      sweepUploads(world, Date.now())
      return c.json(OK)
    })
