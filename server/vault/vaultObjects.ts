/**
 * The stored content of the private space: URLs that open one object for half an hour, and the uploads that encrypt or
 * decrypt a file.
 */
import { createHash } from 'node:crypto'
import { Hono, type Context } from 'hono'
import { ApiError } from '../http/errors.ts'
import { allMediaOf, isSigned, mediaUrl, type EncryptedFile } from '../media.ts'
import { sendFile } from '../media/mediaFiles.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

interface VaultUploadFields {
  fileId: string
  kind: 'encrypt' | 'release'
  /**
   * Only the device that has started an upload can confirm it, so that content, key and description belong together.
   */
  sessionId: string
  /** The highest part number for which an upload URL was given out. */
  partCount: number
  /** The checksum of the readable content. It is set once all parts have arrived. */
  plainSha256?: string
  sealed?: EncryptedFile
  /** Only for `release`: the description of the decrypted file. */
  meta?: string
  /** The stored objects that aren't needed any more once the file has changed, such as its old content. */
  drops?: string[]
  isAbandoned?: boolean
}
export type VaultUpload = VaultUploadFields & Stored

export const vaultUploadsOf = (world: World) => world.records.table<VaultUploadFields>('vaultUploads')

export const thumbnailOf = (upload: VaultUpload) => `${upload.id}.thumb`

const GET = 'vault get '
const PUT = 'vault put '
const HALF_AN_HOUR = 1 / 48
const UNFINISHED_AFTER_MS = 60_000
const ABANDONED_AFTER_MS = 3600_000

const addressOf = (world: World, c: Context, object: string, purpose: string) => {
  const { origin, search } = new URL(mediaUrl(world, c, object, purpose, HALF_AN_HOUR))
  return `${origin}/api/vault-objects/${object}${search}`
}
export const objectUrl = (world: World, c: Context, object: string) => addressOf(world, c, object, GET)
export const uploadUrl = (world: World, c: Context, object: string) => addressOf(world, c, object, PUT)

export function vaultObjectRoutes(world: World) {
  const check = (c: Context, purpose: string, object: string) => {
    if (!isSigned(world, purpose + object, c.req.query('Expires'), c.req.query('Signature')))
      throw new ApiError(403, '链接已失效', 'URL_EXPIRED')
  }
  return new Hono()
    .get('/vault-objects/:object', async (c) => {
      const object = c.req.param('object')
      check(c, GET, object)
      return sendFile(world, c, object, 'no-store')
    })
    .put('/vault-objects/:object', async (c) => {
      const object = c.req.param('object')
      check(c, PUT, object)
      const bytes = new Uint8Array(await c.req.arrayBuffer())
      // A part that arrives after its upload was abandoned is refused, because it would never be deleted.
      const upload = vaultUploadsOf(world).findOfAnyUser(object.replace(/\..*/, ''))
      if (!upload || upload.isAbandoned) throw new ApiError(404, '上传已结束', 'NOT_FOUND')
      await world.files.write(object, bytes)
      return c.body(null, 200, { ETag: `"${createHash('md5').update(bytes).digest('hex')}"` })
    })
}

export async function removeParts(world: World, { id, partCount }: VaultUpload): Promise<void> {
  for (let part = 1; part <= partCount; part += 1) await world.files.remove(`${id}.${part}`)
}

/**
 * Whether the file's record already has the result of this upload. If the disk was full or the server was killed, only
 * the record of the upload may have been changed.
 */
function hasNewForm(world: World, { userId, fileId, kind, id }: VaultUpload): boolean {
  const file = allMediaOf(world).find(userId, fileId)
  return !file || (kind === 'encrypt' ? file.sealed?.object === id : !file.sealed)
}

/**
 * Completes the encryption or decryption of a file, and deletes its old content. The record of the upload is removed
 * last, so that the server can finish this later if it is killed.
 */
export async function finishUpload(world: World, upload: VaultUpload): Promise<void> {
  // If the file hasn't changed, its old content is the only copy and must stay.
  if (!hasNewForm(world, upload)) return removeUpload(world, upload)
  if (upload.kind === 'release') {
    const isThere = (await world.files.size(upload.id)) !== undefined
    if (isThere) await world.files.write(upload.fileId, world.files.stream(upload.id))
  }
  for (const object of upload.drops ?? []) await world.files.remove(object)
  await removeParts(world, upload)
  vaultUploadsOf(world).remove(upload)
}

/**
 * Ends an upload without changing the file. The upload is first marked as abandoned, so that no request can confirm it
 * any more.
 */
export async function abandonUpload(world: World, upload: VaultUpload): Promise<void> {
  const uploads = vaultUploadsOf(world)
  const latest = uploads.find(upload.userId, upload.id)
  if (!latest || latest.drops) return
  await removeUpload(world, uploads.update(latest, { isAbandoned: true }))
}

async function removeUpload(world: World, upload: VaultUpload): Promise<void> {
  await world.files.remove(upload.id)
  await world.files.remove(thumbnailOf(upload))
  await removeParts(world, upload)
  vaultUploadsOf(world).remove(upload)
}

/** Finishes or removes uploads that a killed server or a lost device has left behind. */
export function sweepUploads(world: World, now: number): void {
  for (const upload of vaultUploadsOf(world).ofAllUsers()) {
    const isDecided = upload.drops ?? upload.isAbandoned
    if (Date.parse(upload.updatedAt) + (isDecided ? UNFINISHED_AFTER_MS : ABANDONED_AFTER_MS) > now) continue
    void (upload.drops ? finishUpload : abandonUpload)(world, upload)
  }
}
