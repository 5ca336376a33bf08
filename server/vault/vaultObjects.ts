/** The bytes of the private space: addresses that open one object for half an hour, and the uploads that fill it. */
import { createHash } from 'node:crypto'
import { Hono, type Context } from 'hono'
import { Refusal } from '../http/refusals.ts'
import { allMediaOf, isSigned, mediaUrl, type SealedFile } from '../media.ts'
import { sendFile } from '../media/mediaFiles.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

interface VaultUploadFields {
  fileId: string
  kind: 'encrypt' | 'release'
  /** Each device checks and confirms its own upload: bytes, key and description stay together. */
  sessionId: string
  /** The highest part that was given an address. */
  partCount: number
  /** Once it is complete. */
  plainSha256?: string
  sealed?: SealedFile
  /** What the file is called and shows, for its way out. */
  meta?: string
  /** What goes once the file has changed over: its bytes in the other form. */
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
      throw new Refusal(403, '链接已失效', 'URL_EXPIRED')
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
      // A part that was still on its way when its upload was given up would stay for ever.
      const upload = vaultUploadsOf(world).findAnyones(object.replace(/\..*/, ''))
      if (!upload || upload.isAbandoned) throw new Refusal(404, '上传已结束', 'NOT_FOUND')
      await world.files.write(object, bytes)
      return c.body(null, 200, { ETag: `"${createHash('md5').update(bytes).digest('hex')}"` })
    })
}

export async function removeParts(world: World, { id, partCount }: VaultUpload): Promise<void> {
  for (let part = 1; part <= partCount; part += 1) await world.files.remove(`${id}.${part}`)
}

/** A full disk, or the end of the server, may come between what the upload says and what its file says. */
function hasChangedOver(world: World, { userId, fileId, kind, id }: VaultUpload): boolean {
  const file = allMediaOf(world).find(userId, fileId)
  return !file || (kind === 'encrypt' ? file.sealed?.object === id : !file.sealed)
}

/** The file has changed over. The upload's record goes last, so that a killed server finds what is left to do. */
export async function finishUpload(world: World, upload: VaultUpload): Promise<void> {
  // Before the file has changed over, the old form is the only copy.
  if (!hasChangedOver(world, upload)) return removeUpload(world, upload)
  if (upload.kind === 'release') {
    const isThere = (await world.files.size(upload.id)) !== undefined
    if (isThere) await world.files.write(upload.fileId, world.files.stream(upload.id))
  }
  for (const object of upload.drops ?? []) await world.files.remove(object)
  await removeParts(world, upload)
  vaultUploadsOf(world).remove(upload)
}

/** The file stays as it was. This upload can't be confirmed any more from the first moment on. */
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

/** Ends what a killed server or device has left behind. */
export function sweepUploads(world: World, now: number): void {
  for (const upload of vaultUploadsOf(world).everyone()) {
    const isDecided = upload.drops ?? upload.isAbandoned
    if (Date.parse(upload.updatedAt) + (isDecided ? UNFINISHED_AFTER_MS : ABANDONED_AFTER_MS) > now) continue
    void (upload.drops ? finishUpload : abandonUpload)(world, upload)
  }
}
