/** Moves files into the private space and out of it. */
import { refreshDiariesWithPhoto } from '../diary/diaryCard.ts'
import { updatePrivateJottings } from '../diary/updatePrivateJottings.ts'
import { deleteArchivesWith } from '../exporting/exports.ts'
import { ApiError, notFound } from '../http/errors.ts'
import { allMediaOf, copiesOf, type Media, type MediaFields } from '../media.ts'
import { companionOf, withoutCompanions } from '../media/livePhotos.ts'
import { refreshCallWithRecording } from '../resources/callRecords.ts'
import { existingFolder } from '../resources/driveFolderTable.ts'
import { isNotDeleted } from '../resources/trash.ts'
import { smallNameOf } from '../storage/FileStore.ts'
import type { World } from '../World.ts'
import { hideWords, showWords } from './hiddenWords.ts'

const KINDS = ['image', 'audio', 'video', 'file']

/** Includes the videos of live photos, which are files of their own. */
export const privateFilesOf = (world: World, userId: string): Media[] =>
  allMediaOf(world)
    .all(userId)
    .filter((file) => file.privacy && KINDS.includes(file.type) && !file.webPage)

/** Without the videos of live photos, which are listed with their picture. */
export const listedFilesOf = (world: World, userId: string): Media[] => withoutCompanions(privateFilesOf(world, userId))

export function findFile(world: World, userId: string, id: string): Media {
  const file = allMediaOf(world).find(userId, id)
  if (!file || !isNotDeleted(file) || !KINDS.includes(file.type)) throw notFound('文件')
  return file
}

export function findPrivate(world: World, userId: string, id: string): Media {
  const file = findFile(world, userId, id)
  if (!file.privacy) throw new ApiError(409, '这个文件已经不在隐私空间', 'VAULT_NOT_PRIVATE')
  return file
}

const partsOf = (world: World, file: Media): Media[] => {
  const companion = companionOf(world, file)
  const cover = allMediaOf(world).find(file.userId, file.coverId ?? '')
  return [file, ...(companion ? partsOf(world, companion) : []), ...(cover ? [cover] : [])]
}

/**
 * Updates the copies of the file in public courses, and marks the diaries and calls that show it as changed, because
 * other devices only load changed records. Also removes the text beside the file from generated diaries, or returns it.
 */
export function refreshUsesOfFile(world: World, file: Media, privacy: boolean): void {
  for (const copy of copiesOf(world, file)) allMediaOf(world).update(copy, { privacy: privacy || undefined })
  refreshDiariesWithPhoto(world, file)
  updatePrivateJottings(world, file)
  refreshCallWithRecording(world, file)
}

/** Hides the file everywhere except in the private space. Its content stays readable until a device encrypts it. */
export function hideFile(world: World, file: Media): void {
  if (file.privacy) return
  const table = allMediaOf(world)
  deleteArchivesWith(world, file.userId, file.id)
  for (const part of partsOf(world, file)) {
    // If a web page was made from this file, the page is deleted by now. The file must not refer to it any more, or the
    // private space wouldn't list the file.
    table.update(part, {
      privacy: true,
      vaultFolderId: null,
      webPage: undefined,
      hiddenWords: hideWords(world, part),
    })
    void world.files.remove(smallNameOf(part.id))
    refreshUsesOfFile(world, part, true)
  }
  world.records.eraseTraces()
}

/** Takes a file out of the private space. A device has to decrypt it first if it was encrypted. */
export function showFile(world: World, file: Media): void {
  const parts = partsOf(world, file)
  if (parts.some(({ sealed }) => sealed)) throw new ApiError(409, '加密的文件要先在本机解密', 'VAULT_ENCRYPTED')
  for (const part of parts) {
    // The file returns to its folder, or to the top level if the folder was deleted meanwhile.
    allMediaOf(world).update(part, {
      ...PUBLIC_FILE_FIELDS,
      folderId: existingFolder(world, part.userId, part.folderId),
    })
    showWords(world, part)
    refreshUsesOfFile(world, part, false)
  }
}

/** The changes to a file's fields when it returns from the private space to the drive. */
export const PUBLIC_FILE_FIELDS: Partial<MediaFields> = {
  privacy: undefined,
  vaultFolderId: undefined,
  isAdopted: undefined,
  sealed: undefined,
}

/** All fields that reveal something about the content. For an encrypted file only the device knows them. */
const DESCRIPTION = [
  'filename',
  'mimeType',
  'size',
  'duration',
  'title',
  'artist',
  'album',
  'width',
  'height',
  'aiDescription',
  'aiSegments',
  'cameraMake',
  'cameraModel',
  'originalSize',
  'sourceFileId',
  'shotAt',
  'locationName',
  'latitude',
  'longitude',
] as const

export const EMPTY_DESCRIPTION = Object.fromEntries(
  DESCRIPTION.map((name) => [name, undefined]),
) as Partial<MediaFields>

/** Reads the description that a device sends with a decrypted file. Fields that the device hasn't sent are left out. */
export const readDescription = (meta: Record<string, unknown>): Partial<MediaFields> =>
  Object.fromEntries(DESCRIPTION.flatMap((name) => (meta[name] === undefined ? [] : [[name, meta[name]]])))
