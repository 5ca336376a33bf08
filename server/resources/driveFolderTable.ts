import { asText } from '../answers.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'

export interface FolderFields {
  name: string
  parentId: string | null
}

export const driveFoldersOf = (world: World) => world.records.table<FolderFields>('driveFolders')

/** The place that a sender names. It must exist: nobody would find again what lies in a folder that is gone. */
export const readFolderPlace = (world: World, userId: string, id: unknown): string | null =>
  id ? findOwn(driveFoldersOf(world), userId, asText(id), '文件夹').id : null

/** The folder if it still stands, else the top of the drive: a file in a folder that is gone is found nowhere. */
export const standingFolder = (world: World, userId: string, id: string | null | undefined): string | null =>
  driveFoldersOf(world).find(userId, id ?? '')?.id ?? null
