/** The folders of the drive. The record of each file has the id of its folder. */
import { Hono } from 'hono'
import { badRequest, notFound } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { mediaOf } from '../media.ts'
import { withCompanion, withoutCompanions } from '../media/livePhotos.ts'
import { messagesOf } from '../messages.ts'
import { findOwn } from '../resources/collection.ts'
import { driveFoldersOf, readFolderPlace, type FolderFields } from '../resources/driveFolderTable.ts'
import { isNotDeleted } from '../resources/trash.ts'
import { webPagesOf } from '../resources/webPages.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'

type Folder = FolderFields & Stored

export function driveFolderRoutes(world: World) {
  const folders = driveFoldersOf(world)
  const files = mediaOf(world)
  const pages = webPagesOf(world)
  const find = (userId: string, id: string) => findOwn(folders, userId, id, '文件夹')
  const childrenOf = (userId: string, parentId: string | null) =>
    folders.all(userId).filter((folder) => folder.parentId === parentId)
  const filesIn = (userId: string, folderId: string) =>
    withoutCompanions(files.all(userId).filter(isNotDeleted)).filter((file) => file.folderId === folderId)
  const pagesIn = (userId: string, folderId: string) =>
    pages.all(userId).filter((page) => isNotDeleted(page) && page.folderId === folderId)
  const withAllBelow = (folder: Folder): Folder[] => [
    folder,
    ...childrenOf(folder.userId, folder.id).flatMap(withAllBelow),
  ]
  const describe = (folder: Folder) => ({
    ...folder,
    fileCount: filesIn(folder.userId, folder.id).length + pagesIn(folder.userId, folder.id).length,
    folderCount: childrenOf(folder.userId, folder.id).length,
  })
  const readPlace = (userId: string, id: unknown) => readFolderPlace(world, userId, id)

  const readName = (userId: string, name: unknown, parentId: string | null, self?: string) => {
    const text = asText(name).trim()
    if (!text) throw badRequest('文件夹名称不能为空')
    const isTaken = childrenOf(userId, parentId).some((folder) => folder.name === text && folder.id !== self)
    if (isTaken) throw badRequest('这里已经有同名的文件夹了')
    return text
  }

  function pathOf(folder: Folder): { id: string; name: string }[] {
    const parent = folder.parentId ? folders.find(folder.userId, folder.parentId) : undefined
    return [...(parent ? pathOf(parent) : []), { id: folder.id, name: folder.name }]
  }

  /** Makes open chats load the messages with folders again, because these show the size of the folder. */
  const refreshFolderMessages = (_: unknown, userIds: ReadonlySet<string>) => {
    const messages = messagesOf(world)
    for (const userId of userIds)
      for (const message of messages.all(userId)) if (message.folderId) messages.update(message, {})
  }
  world.records.watch('media', refreshFolderMessages)
  world.records.watch('webPages', refreshFolderMessages)

  return new Hono<SignedIn>()
    .get('/folders', (c) => {
      const asked = c.req.query('parentId') ?? 'root'
      const parent = asked === 'root' ? undefined : find(c.var.userId, asked)
      const children = childrenOf(c.var.userId, parent?.id ?? null)
      return c.json({
        parentId: parent?.id ?? null,
        folders: children.sort((a, b) => a.name.localeCompare(b.name, 'zh-CN')).map(describe),
        breadcrumb: parent ? pathOf(parent) : [],
      })
    })
    .post('/folders', async (c) => {
      const body = await readBody(c)
      const parentId = readPlace(c.var.userId, body.parentId)
      const name = readName(c.var.userId, body.name, parentId)
      return c.json(describe(folders.insert(c.var.userId, { name, parentId })), 201)
    })
    .patch('/folders/:id', async (c) => {
      const folder = find(c.var.userId, c.req.param('id'))
      const name = readName(c.var.userId, (await readBody(c)).name, folder.parentId, folder.id)
      return c.json(describe(folders.update(folder, { name })))
    })
    .patch('/folders/:id/move', async (c) => {
      const folder = find(c.var.userId, c.req.param('id'))
      const parentId = readPlace(c.var.userId, (await readBody(c)).parentId)
      if (withAllBelow(folder).some(({ id }) => id === parentId)) throw badRequest('不能移到自己里面')
      readName(c.var.userId, folder.name, parentId, folder.id)
      return c.json(describe(folders.update(folder, { parentId })))
    })
    .delete('/folders/:id', (c) => {
      const all = withAllBelow(find(c.var.userId, c.req.param('id')))
      const inside = all.flatMap((folder) => filesIn(c.var.userId, folder.id))
      const pagesInside = all.flatMap((folder) => pagesIn(c.var.userId, folder.id))
      // The folder will be gone when the files are restored, so they return to the top level.
      const toTrash = { deletedAt: new Date().toISOString(), folderId: null }
      inside.flatMap((file) => withCompanion(world, file)).forEach((file) => files.update(file, toTrash))
      pagesInside.forEach((page) => pages.update(page, toTrash))
      folders.removeMany(all)
      return c.json({ removedFiles: inside.length + pagesInside.length })
    })
    .patch('/files/move', async (c) => {
      const { fileIds, folderId } = await readBody<{ fileIds: string[]; folderId?: string | null }>(c)
      if (!Array.isArray(fileIds)) throw badRequest('没有选中文件')
      const place = readPlace(c.var.userId, folderId)
      // Files that another device has deleted meanwhile are skipped.
      const chosen = files.all(c.var.userId).filter((file) => isNotDeleted(file) && fileIds.includes(file.id))
      if (!chosen.length) throw notFound('文件')
      chosen.flatMap((file) => withCompanion(world, file)).forEach((file) => files.update(file, { folderId: place }))
      return c.json({ moved: chosen.length })
    })
}
