import { createHash } from 'node:crypto'
import { mediaOf } from '../media.ts'
import { mediaIdsOf, messagesOf } from '../messages.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'
import { readBytes } from './mediaFiles.ts'

/** Names one state of a file: what was agreed to holds for that state only. */
export const revisionOf = async (world: World, id: string): Promise<string> =>
  createHash('sha256')
    .update(await readBytes(world, id))
    .digest('hex')

/** The messages that showed the file go with it; gives back which. */
export async function deleteFileForGood(world: World, userId: string, id: string): Promise<string[]> {
  const messages = messagesOf(world)
  const showing = messages.all(userId).filter((message) => mediaIdsOf(message).includes(id))
  showing.forEach((message) => messages.remove(message))
  mediaOf(world).remove(findOwn(mediaOf(world), userId, id, '文件'))
  await world.files.remove(id)
  return showing.map((message) => message.id)
}
