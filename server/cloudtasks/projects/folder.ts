/**
 * A project's folder. One record lists the paths of its files. Their bytes are in the file store, under ids made by the
 * server, so a path sent by the app is never used on the server's disk.
 */
import { randomUUID } from 'node:crypto'
import type { Chunks } from '../../storage/FileStore.ts'
import type { Stored } from '../../storage/RecordStore.ts'
import type { World } from '../../World.ts'

export interface FolderFile {
  /** Relative to the folder, such as "素材/img1.png". */
  path: string
  size: number
  mtime: string
  /** The id of the file's bytes in the file store. */
  object: string
  /** The conversation that wrote the file. */
  madeIn?: string
}
interface FolderFields {
  files: FolderFile[]
  /**
   * The last turn that changed the folder. If the same turn is finished again after a crash, its changes aren't applied
   * twice.
   */
  lastTurn: { id: string; summary: string } | null
}

const MAX_LISTED = 3000

const foldersOf = (world: World) => world.records.table<FolderFields>('projectFolders')

/** The record of a project's folder. It has the id of the project, and is created at the end of the first turn. */
export const folderOf = (world: World, userId: string, projectId: string): (FolderFields & Stored) | undefined =>
  foldersOf(world).find(userId, projectId)

export interface Written {
  paths: string[]
  bytes: Uint8Array | Chunks
  madeIn?: string
}

/** Writes the files that a turn has made, and replaces those with the same path. All of them become visible at once. */
export async function writeFiles(
  world: World,
  { userId, projectId }: { userId: string; projectId: string },
  written: readonly Written[],
  lastTurn: FolderFields['lastTurn'],
): Promise<void> {
  const mtime = new Date().toISOString()
  const made: FolderFile[] = []
  for (const { paths, bytes, madeIn } of written) {
    const object = randomUUID()
    await world.files.write(object, bytes)
    const size = (await world.files.size(object)) ?? 0
    made.push(...paths.map((path) => ({ path, size, mtime, object, madeIn })))
  }
  const folder = folderOf(world, userId, projectId)
  const replaced = new Set(made.map(({ path }) => path))
  const files = [...(folder?.files ?? []).filter(({ path }) => !replaced.has(path)), ...made]
  if (folder) foldersOf(world).update(folder, { files, lastTurn })
  else foldersOf(world).insert(userId, { id: projectId, files, lastTurn })
  await dropBytes(world, folder?.files ?? [], files)
}

export async function removeFolder(world: World, userId: string, projectId: string): Promise<void> {
  const folder = folderOf(world, userId, projectId)
  if (!folder) return
  foldersOf(world).remove(folder)
  await dropBytes(world, folder.files)
}

/** Deletes bytes that no file uses any more. Several paths may share the same bytes. */
async function dropBytes(world: World, before: readonly FolderFile[], now: readonly FolderFile[] = []): Promise<void> {
  const used = new Set(now.map(({ object }) => object))
  const gone = new Set(before.map(({ object }) => object).filter((object) => !used.has(object)))
  await Promise.all([...gone].map((object) => world.files.remove(object)))
}

/** Lists the directory `level`, with the totals of the whole folder. */
export function listLevel(files: readonly FolderFile[], level: string) {
  const start = level && `${level}/`
  const entries = new Map<string, object>()
  const directories = new Set<string>()
  for (const { path, size, mtime } of files) {
    for (let at = path.indexOf('/'); at > 0; at = path.indexOf('/', at + 1)) directories.add(path.slice(0, at))
    if (!path.startsWith(start)) continue
    const end = path.indexOf('/', start.length)
    if (end < 0) entries.set(path, { path, type: 'file', size, mtime })
    else entries.set(path.slice(0, end), { path: path.slice(0, end), type: 'dir' })
  }
  return {
    path: level,
    entries: [...entries.values()].slice(0, MAX_LISTED),
    truncated: entries.size > MAX_LISTED,
    fileCount: files.length,
    dirCount: directories.size,
    totalBytes: files.reduce((sum, { size }) => sum + size, 0),
  }
}
