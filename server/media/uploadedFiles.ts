import { createHash } from 'node:crypto'
import { refreshDiariesWithPhoto } from '../diary/diaryCard.ts'
import { updatePrivateJottings } from '../diary/updatePrivateJottings.ts'
import { allMediaOf } from '../media.ts'
import { isPrivate, mediaIdsOf, messagesOf, messagesWith, typedOrSpokenText, type Message } from '../messages.ts'
import { refreshCallWithRecording } from '../resources/callRecords.ts'
import { findOwn } from '../resources/collection.ts'
import type { World } from '../World.ts'
import { withCompanion } from './livePhotos.ts'
import { readChunks } from './mediaFiles.ts'
import { removeSubtitle } from './subtitles.ts'
import { removeCover } from './videoCovers.ts'

/**
 * A hash of the file's content. It shows whether the file has changed since the user agreed to delete or download it.
 */
export async function revisionOf(world: World, id: string): Promise<string> {
  const sum = createHash('sha256')
  for await (const piece of await readChunks(world, id)) sum.update(piece)
  return sum.digest('hex')
}

function wordsOf(message: Message): string {
  const words = typedOrSpokenText(message)
  // This is the placeholder for a photo without text.
  return words === '[图片]' ? '' : words
}

/** The ids of the files whose message also has a text, typed or spoken. */
export const filesWithWords = (world: World, userId: string): Set<string> =>
  new Set(
    messagesOf(world)
      .all(userId)
      .flatMap((message) => (wordsOf(message) ? mediaIdsOf(message) : [])),
  )

/**
 * The fields that are cleared when the last file of a message is deleted. `audioFileId` is kept: with it,
 * `isHiddenFromOthers` still hides the transcript of the deleted recording.
 */
const WITHOUT_FILES = {
  imageFileId: undefined,
  imageFileIds: undefined,
  videoFileId: undefined,
  videoFileIds: undefined,
  fileFileId: undefined,
}

/**
 * Deletes a file permanently, and the messages that contain nothing else. Returns the ids of these messages.
 *
 * A message with a text normally stays. But if the file is in the private space, the text is hidden and would become
 * visible without the file. So such a message is deleted, too.
 */
export async function deleteFilePermanently(world: World, userId: string, id: string): Promise<string[]> {
  const messages = messagesOf(world)
  const media = allMediaOf(world)
  const file = findOwn(media, userId, id, '文件')
  const [, companion] = withCompanion(world, file)
  const gone = companion ? await deleteFilePermanently(world, userId, companion.id) : []
  const showing = messagesWith(world, userId, id)
  const unspoken = ['', file.filename]
  const ending = showing.filter((message) => unspoken.includes(wordsOf(message)) || isPrivate(world, message))
  media.remove(file)
  refreshDiariesWithPhoto(world, file)
  // If only private files are left in a jotting, its text becomes private, too.
  if (showing.some((message) => isPrivate(world, message))) updatePrivateJottings(world, file)
  refreshCallWithRecording(world, file)
  await world.files.remove(id)
  removeCover(world, file)
  removeSubtitle(world, file)
  // Messages that have another file don't change, even if it is in the private space: the user could move it out again.
  const bare = showing.filter((message) => !mediaIdsOf(message).some((each) => media.find(userId, each)))
  for (const message of bare)
    if (ending.includes(message)) messages.remove(message)
    else messages.update(message, { ...WITHOUT_FILES, type: 'text', content: wordsOf(message) })
  return [...gone, ...bare.filter((message) => ending.includes(message)).map((message) => message.id)]
}
