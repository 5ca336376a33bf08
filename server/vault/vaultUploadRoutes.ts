/** The uploads by which a device encrypts a private file or decrypts it again. */
import { Hono, type Context } from 'hono'
import { ApiError, badRequest, notFound } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import type { SignedIn } from '../session.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { findFile, findPrivate } from './privateFiles.ts'
import { joinParts, readThumbnail, storeDecrypted, storeEncrypted } from './switchEncryption.ts'
import {
  abandonUpload,
  finishUpload,
  objectUrl,
  removeParts,
  thumbnailOf,
  uploadUrl,
  vaultUploadsOf,
  type VaultUpload,
} from './vaultObjects.ts'

type Kind = VaultUpload['kind']

const OK = { message: 'ok' }
const MAX_PARTS = 10_000

export function vaultUploadRoutes(world: World) {
  const uploads = vaultUploadsOf(world)
  const find = (c: Context<SignedIn>) => findPrivate(world, c.var.userId, c.req.param('id') ?? '')
  /** The uploads of this device for the requested file, newest first. */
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

  const routes = new Hono<SignedIn>()
    .get('/:id/staged-download-url', (c) => {
      const upload = completed(c)
      if (!upload) throw notFound('上传')
      return c.json({ url: objectUrl(world, c, upload.id) })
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
        // Another device or tab has already encrypted or decrypted the file.
        if (kind === 'encrypt' && file.sealed) throw new ApiError(409, '这个文件已经加密', 'VAULT_ENCRYPTED')
        if (kind === 'release' && !file.sealed) throw new ApiError(409, '这个文件没有加密', 'VAULT_NOT_ENCRYPTED')
        const { sessionId, userId } = c.var
        const { id } = uploads.insert(userId, { fileId: file.id, kind, sessionId, partCount: 0 })
        return c.json({ key: `vault/${id}`, uploadId: id })
      })
      .post(`/:id/${kind}/upload-urls`, async (c) => {
        const { uploadId, partNumbers } = await readBody(c)
        const upload = findUpload(c, kind, uploadId)
        const isNumber = (part: unknown) => Number.isInteger(part) && Number(part) > 0 && Number(part) <= MAX_PARTS
        if (!Array.isArray(partNumbers) || !partNumbers.every(isNumber)) throw badRequest('分片不正确')
        const numbers = partNumbers as number[]
        uploads.update(upload, { partCount: Math.max(upload.partCount, ...numbers) })
        const urlOf = (partNumber: number) => uploadUrl(world, c, `${upload.id}.${partNumber}`)
        return c.json({ urls: numbers.map((partNumber) => ({ partNumber, url: urlOf(partNumber) })) })
      })
      .post(`/:id/${kind}/complete`, async (c) => {
        const body = await readBody(c)
        const upload = findUpload(c, kind, body.uploadId)
        // The request was repeated, because the response to the first one was lost.
        if (upload.plainSha256) return c.json(OK)
        const plainSha256 = asText(body.plainSha256)
        if (!/^[0-9a-f]{64}$/.test(plainSha256)) throw badRequest('缺少校验值')
        if (kind === 'encrypt') {
          const [encFileKey, encHeader, encMeta] = [body.encFileKey, body.encHeader, body.encMeta].map(asText)
          if (!encFileKey || !encHeader || !encMeta) throw badRequest('缺少文件密钥')
          await joinParts(world, upload, body, body.expectedCipherSize, body.cipherCrc64)
          const thumbnail = await readThumbnail(world, upload, body)
          uploads.update(upload, {
            plainSha256,
            sealed: { object: upload.id, encFileKey, encHeader, encMeta, thumbnail },
          })
        } else {
          const meta = JSON.parse(asText(body.meta)) as Fields
          await joinParts(world, upload, body, body.expectedSize, body.plainCrc64)
          // Lists show pictures themselves, so only videos need a cover.
          if (find(c).type === 'video' && body.thumbCipher)
            await world.files.write(thumbnailOf(upload), Buffer.from(asText(body.thumbCipher), 'base64'))
          uploads.update(upload, { plainSha256, meta: JSON.stringify(meta) })
        }
        await removeParts(world, upload)
        return c.json(OK)
      })
      .post(`/:id/${kind}/verify`, async (c) => {
        const { plainSha256 } = await readBody(c)
        // There must be no `await` between these checks and the change. Otherwise another request could change the file
        // in between.
        const current = () => findFile(world, c.var.userId, c.req.param('id'))
        const isDone = () => (kind === 'encrypt' ? !!current().sealed : !current().privacy)
        const upload = completed(c, kind)
        if (upload && upload.plainSha256 !== plainSha256) throw badRequest('校验值不一致')
        if (upload && !isDone() && current().privacy)
          await (kind === 'release'
            ? storeDecrypted(world, current(), upload)
            : storeEncrypted(world, current(), upload))
        const latest = upload && uploads.find(upload.userId, upload.id)
        if (latest?.drops) await finishUpload(world, latest)
        // Another device has already changed the file, so this upload isn't needed.
        else if (latest) await abandonUpload(world, latest)
        // If there is no upload but the file has changed, this is a repeated request, and the response to the first one
        // was lost.
        if (!isDone()) throw new ApiError(409, '没有等待校验的上传', 'VAULT_NOT_STAGED')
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
