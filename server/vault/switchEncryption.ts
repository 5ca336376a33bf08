/**
 * Switches a private file between its readable and its encrypted form. The device does the work, and the server checks
 * the uploaded bytes.
 */
import { randomUUID } from 'node:crypto'
import { createCrc64 } from '../../src/vault/cipher/createSums.ts'
import { badRequest } from '../http/errors.ts'
import { asText } from '../http/readRequest.ts'
import { allMediaOf, type EncryptedFile, type Media } from '../media.ts'
import { readBytes } from '../media/mediaFiles.ts'
import { removeSubtitle, subtitlesOf } from '../media/subtitles.ts'
import { existingFolder } from '../resources/driveFolderTable.ts'
import type { Transcript } from '../services/Recognition.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { showWords } from './hiddenWords.ts'
import { EMPTY_DESCRIPTION, PUBLIC_FILE_FIELDS, readDescription, refreshUsesOfFile } from './privateFiles.ts'
import { thumbnailOf, vaultUploadsOf, type VaultUpload } from './vaultObjects.ts'

/** Joins the uploaded parts, and checks their length and checksum. */
export async function joinParts(world: World, upload: VaultUpload, body: Fields, size: unknown, crc: unknown) {
  const numbers = (Array.isArray(body.parts) ? (body.parts as { partNumber: number }[]) : [])
    .map(({ partNumber }) => Number(partNumber))
    .sort((one, other) => one - other)
  const sum = await createCrc64()
  let length = 0
  async function* join() {
    for (const number of numbers) {
      const part = await readBytes(world, `${upload.id}.${number}`)
      sum.update(part)
      length += part.length
      yield part
    }
    if (length !== size || sum.digest() !== crc) throw badRequest('文件不完整，请重新上传')
  }
  await world.files.write(upload.id, join())
}

export async function readThumbnail(
  world: World,
  upload: VaultUpload,
  body: Fields,
): Promise<EncryptedFile['thumbnail']> {
  if (!body.encThumbKey) return undefined
  const object = thumbnailOf(upload)
  const bytes = await readBytes(world, object)
  const sum = await createCrc64()
  sum.update(bytes)
  if (bytes.length !== body.encThumbSize || sum.digest() !== body.encThumbCrc64)
    throw badRequest('缩略图不完整，请重新上传')
  return { object, encThumbKey: asText(body.encThumbKey), encThumbHeader: asText(body.encThumbHeader) }
}

/**
 * Replaces the file's content with the encrypted one. The same update stores the key and removes the readable
 * description, so that they always fit the content.
 */
export function storeEncrypted(world: World, file: Media, upload: VaultUpload) {
  const media = allMediaOf(world)
  const cover = media.find(file.userId, file.coverId ?? '')
  vaultUploadsOf(world).update(upload, { drops: [file.id, ...(cover ? [cover.id] : [])] })
  const forgotten = { ...EMPTY_DESCRIPTION, coverId: undefined, coverDueAt: undefined, isAdopted: undefined }
  media.update(file, { ...forgotten, filename: '', size: file.size, sealed: upload.sealed })
  if (cover) media.remove(cover)
  removeSubtitle(world, file)
  world.records.eraseTraces()
}

export async function storeDecrypted(world: World, file: Media, upload: VaultUpload) {
  const media = allMediaOf(world)
  const uploads = vaultUploadsOf(world)
  const cover = await world.files.read(thumbnailOf(upload))
  const coverId = cover && randomUUID()
  if (coverId) await world.files.write(coverId, cover)
  const latest = uploads.find(upload.userId, upload.id)
  const now = media.find(file.userId, file.id)
  // If the upload was abandoned meanwhile, or another device has already decrypted the file, the file isn't changed,
  // and the new cover isn't needed.
  if (!latest || latest.isAbandoned || !now?.sealed) return coverId && world.files.remove(coverId)
  const { object, thumbnail } = now.sealed
  const meta = JSON.parse(upload.meta!) as Fields
  uploads.update(upload, {
    drops: [object, ...(thumbnail ? [thumbnail.object] : []), thumbnailOf(upload), upload.id],
  })
  const folderId = existingFolder(world, now.userId, now.folderId)
  const opened = media.update(now, { ...readDescription(meta), ...PUBLIC_FILE_FIELDS, folderId, coverId })
  showWords(world, opened)
  refreshUsesOfFile(world, opened, false)
  if (coverId) {
    const fields = { type: 'thumbnail', filename: 'cover', mimeType: 'image/jpeg', size: cover.length }
    media.insert(now.userId, { id: coverId, ...fields })
  }
  if (meta.subtitleText) {
    const segments = (meta.subtitleSegments as Transcript['segments'] | undefined) ?? []
    subtitlesOf(world).insert(now.userId, { videoId: now.id, text: asText(meta.subtitleText), segments })
  }
}
