/** The folders of the private space. Their names are encrypted. Each file and page contains the id of its folder. */
import { Hono } from 'hono'
import { badRequest } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { allMediaOf } from '../media.ts'
import { findOwn } from '../resources/collection.ts'
import { allWebPagesOf } from '../resources/webPages.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { listedFilesOf } from './privateFiles.ts'

interface FolderFields {
  name: string
  parentId: string | null
}
type Folder = FolderFields & Stored

export const vaultFoldersOf = (world: World) => world.records.table<FolderFields>('vaultFolders')

export const privatePagesOf = (world: World, userId: string) =>
  allWebPagesOf(world)
    .all(userId)
    .filter(({ privacy }) => privacy)

/** Checks that the folder in a request exists. */
export const readVaultPlace = (world: World, userId: string, id: unknown): string | null =>
  id ? findOwn(vaultFoldersOf(world), userId, asText(id), '文件夹').id : null

export function vaultFolderRoutes(world: World) {
  const folders = vaultFoldersOf(world)
  const childrenOf = (userId: string, parentId: string | null) =>
    folders.all(userId).filter((folder) => folder.parentId === parentId)
  const withAllBelow = (folder: Folder): Folder[] => [
    folder,
    ...childrenOf(folder.userId, folder.id).flatMap(withAllBelow),
  ]
  const contentOf = (userId: string, places: readonly string[]) => {
    const isThere = ({ vaultFolderId }: { vaultFolderId?: string | null }) => places.includes(vaultFolderId ?? '')
    return {
      files: listedFilesOf(world, userId).filter(isThere),
      pages: privatePagesOf(world, userId).filter(isThere),
    }
  }
  const describe = (folder: Folder) => {
    const { files, pages } = contentOf(folder.userId, [folder.id])
    const folderCount = childrenOf(folder.userId, folder.id).length
    return { ...folder, encrypted: true, fileCount: files.length + pages.length, folderCount }
  }
  function pathOf(folder: Folder): object[] {
    const parent = folder.parentId ? folders.find(folder.userId, folder.parentId) : undefined
    return [...(parent ? pathOf(parent) : []), { id: folder.id, name: folder.name, encrypted: true }]
  }
  const readName = (name: unknown): string => {
    if (!asText(name)) throw badRequest('文件夹名称不能为空')
    return asText(name)
  }
  const find = (userId: string, id: string) => findOwn(folders, userId, id, '文件夹')

  return new Hono<SignedIn>()
    .get('/', (c) => {
      const asked = c.req.query('parentId')
      const parent = asked && asked !== 'root' ? find(c.var.userId, asked) : undefined
      return c.json({
        parentId: parent?.id ?? null,
        folders: childrenOf(c.var.userId, parent?.id ?? null).map(describe),
        breadcrumb: parent ? pathOf(parent) : [],
      })
    })
    .post('/', async (c) => {
      const { name, parentId } = await readBody(c)
      const place = readVaultPlace(world, c.var.userId, parentId)
      return c.json(describe(folders.insert(c.var.userId, { name: readName(name), parentId: place })), 201)
    })
    .patch('/:id', async (c) => {
      const folder = find(c.var.userId, c.req.param('id'))
      return c.json(describe(folders.update(folder, { name: readName((await readBody(c)).name) })))
    })
    .delete('/:id', (c) => {
      const folder = find(c.var.userId, c.req.param('id'))
      const gone = withAllBelow(folder)
      const places = gone.map(({ id }) => id)
      const { files, pages } = contentOf(folder.userId, places)
      const up = { vaultFolderId: folder.parentId }
      files.forEach((file) => allMediaOf(world).update(file, up))
      pages.forEach((page) => allWebPagesOf(world).update(page, up))
      gone.forEach((each) => folders.remove(each))
      return c.json({ movedFiles: files.length + pages.length })
    })
}
