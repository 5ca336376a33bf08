import { asText } from '../http/readRequest.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'

export interface FolderFields {
  name: string
  parentId: string | null
}

export const driveFoldersOf = (world: World) => world.records.table<FolderFields>('driveFolders')

/** The place that a sender names. It must exist: a file in a folder that is gone would be in no list. */
export const readFolderPlace = (world: World, userId: string, id: unknown): string | null =>
  id ? findOwn(driveFoldersOf(world), userId, asText(id), '文件夹').id : null

/** The folder if it still stands, else the top of the drive: a file in a folder that is gone is found nowhere. */
export const standingFolder = (world: World, userId: string, id: string | null | undefined): string | null =>
  driveFoldersOf(world).find(userId, id ?? '')?.id ?? null
