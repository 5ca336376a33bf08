import { asText } from '../http/readRequest.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'

export interface FolderFields {
  name: string
  parentId: string | null
}

export const driveFoldersOf = (world: World) => world.records.table<FolderFields>('driveFolders')

/** Refuses the id of a deleted folder, because a file in such a folder would appear in no list. */
export const readFolderPlace = (world: World, userId: string, id: unknown): string | null =>
  id ? findOwn(driveFoldersOf(world), userId, asText(id), '文件夹').id : null

/**
 * The id of the folder if it still exists, otherwise null for the top level: a file in a deleted folder would appear in
 * no list.
 */
export const existingFolder = (world: World, userId: string, id: string | null | undefined): string | null =>
  driveFoldersOf(world).find(userId, id ?? '')?.id ?? null
