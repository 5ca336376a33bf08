import { createHash } from 'node:crypto'
import { followPhoto } from '../diary/diaryCard.ts'
import { allMediaOf } from '../media.ts'
import { isPrivate, mediaIdsOf, messagesOf, spokenWords, type Message } from '../messages.ts'
import { findOwn } from '../resources/collection.ts'
import type { World } from '../World.ts'
import { withCompanion } from './livePhotos.ts'
import { readPieces } from './mediaFiles.ts'
import { removeSubtitle } from './subtitles.ts'
import { removeCover } from './videoCovers.ts'

/** Names one state of a file: what was agreed to holds for that state only. */
export async function revisionOf(world: World, id: string): Promise<string> {
  const sum = createHash('sha256')
  for await (const piece of await readPieces(world, id)) sum.update(piece)
  return sum.digest('hex')
}

function wordsOf(message: Message): string {
  const words = spokenWords(message)
  // It stands for the words of a photo that has none.
  return words === '[图片]' ? '' : words
}

/** Those whose messages say something of their own. */
export const filesWithWords = (world: World, userId: string): Set<string> =>
  new Set(
    messagesOf(world)
      .all(userId)
      .flatMap((message) => (wordsOf(message) ? mediaIdsOf(message) : [])),
  )

/** A recording is still named: what was said in it stays hidden from others. */
const WITHOUT_FILES = {
  imageFileId: undefined,
  imageFileIds: undefined,
  videoFileId: undefined,
  videoFileIds: undefined,
  fileFileId: undefined,
}

/**
 * A message goes with its last file, unless it has words of its own. Words that lay in the private space with the file
 * would stand in the open again, so they go too. Gives back which are gone.
 */
export async function deleteFileForGood(world: World, userId: string, id: string): Promise<string[]> {
  const messages = messagesOf(world)
  const media = allMediaOf(world)
  const file = findOwn(media, userId, id, '文件')
  const [, companion] = withCompanion(world, file)
  const gone = companion ? await deleteFileForGood(world, userId, companion.id) : []
  const showing = messages.all(userId).filter((message) => mediaIdsOf(message).includes(id))
  const unspoken = ['', file.filename]
  const ending = showing.filter((message) => unspoken.includes(wordsOf(message)) || isPrivate(world, message))
  media.remove(file)
  followPhoto(world, file)
  await world.files.remove(id)
  removeCover(world, file)
  removeSubtitle(world, file)
  // What lies in the private space may come back.
  const bare = showing.filter((message) => !mediaIdsOf(message).some((each) => media.find(userId, each)))
  for (const message of bare)
    if (ending.includes(message)) messages.remove(message)
    else messages.update(message, { ...WITHOUT_FILES, type: 'text', content: wordsOf(message) })
  return [...gone, ...bare.filter((message) => ending.includes(message)).map((message) => message.id)]
}
