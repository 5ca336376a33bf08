import { createHash } from 'node:crypto'
import { isSttPlaceholderText } from '../../src/chat/engine/messages/speechResults.ts'
import { asText } from '../answers.ts'
import { followPhoto } from '../diary/diaryCard.ts'
import { allMediaOf } from '../media.ts'
import { isPrivate, mediaIdsOf, messagesOf, type Message } from '../messages.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'
import { withCompanion } from './livePhotos.ts'
import { readPieces } from './mediaFiles.ts'
import { removeCover } from './videoCovers.ts'

/** Names one state of a file: what was agreed to holds for that state only. */
export async function revisionOf(world: World, id: string): Promise<string> {
  const sum = createHash('sha256')
  for await (const piece of await readPieces(world, id)) sum.update(piece)
  return sum.digest('hex')
}

/** What stands for the words of a message that has none, besides the name of its file. */
const NO_WORDS = ['', '[图片]']

/** Those of a recording stand only as they were heard where they could not be polished. */
function wordsOf({ content, voiceText }: Message): string {
  const words = content || asText(voiceText)
  return NO_WORDS.includes(words) || isSttPlaceholderText(words) ? '' : words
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
  // What lies in the private space may come back.
  const bare = showing.filter((message) => !mediaIdsOf(message).some((each) => media.find(userId, each)))
  for (const message of bare)
    if (ending.includes(message)) messages.remove(message)
    else messages.update(message, { ...WITHOUT_FILES, type: 'text', content: wordsOf(message) })
  return [...gone, ...bare.filter((message) => ending.includes(message)).map((message) => message.id)]
}
