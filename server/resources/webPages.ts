/** Web pages that 小汐 has made or the user has uploaded. The token of a page is its id. */
import { randomBytes, randomUUID } from 'node:crypto'
import { Hono, type Context } from 'hono'
import { findShared } from '../groups/groupRecords.ts'
import { ApiError, badRequest, notFound } from '../http/errors.ts'
import { asText, readBody, readForm } from '../http/readRequest.ts'
import { idOfKey, isSignature, mediaOf, mediaUrl, signMedia, type HiddenWord, type Media } from '../media.ts'
import { messagesWith, renameFile } from '../messages.ts'
import type { SignedIn } from '../session.ts'
import type { Stored } from '../storage/RecordStore.ts'
import { withoutPrivate } from '../storage/withoutPrivate.ts'
import type { World } from '../World.ts'
import { findOwn } from './collection.ts'
import { existingFolder, readFolderPlace } from './driveFolderTable.ts'
import { findNotDeleted, isNotDeleted, trashRoutes, type Trash } from './trash.ts'

interface WebPageFields {
  title: string
  description: string
  html: string
  /** A screenshot, taken by the app. */
  screenshotId?: string
  /** The HTML file that the page was made from. */
  fileId?: string
  /** A model has written the page, and the user hasn't uploaded it. */
  isByModel?: boolean
  folderId?: string | null
  deletedAt?: string | null
  /** The page is in the private space, where only `allWebPagesOf` finds it. */
  privacy?: boolean
  /** Its folder in the private space. */
  vaultFolderId?: string | null
  /**
   * The places in other records where the title or description of this page was removed. These texts are put back when
   * the page leaves the private space.
   */
  hiddenWords?: HiddenWord[]
}
export type WebPage = WebPageFields & Stored

/** Unlike `webPagesOf`, this also finds the pages in the private space. */
export const allWebPagesOf = (world: World) => world.records.table<WebPageFields>('webPages')

export const webPagesOf = (world: World) => withoutPrivate(allWebPagesOf(world))

export const createWebPage = (world: World, userId: string, page: WebPageFields): WebPage =>
  webPagesOf(world).insert(userId, { ...page, id: randomBytes(18).toString('base64url') })

/** Adds an HTML file to the user's web pages. The drive then lists only the page, not the file. */
export function turnIntoWebPage(world: World, file: Media, bytes: Uint8Array, isByModel = false): Media {
  const { userId, id: fileId, filename, folderId } = file
  const title = filename.replace(/\.html?$/i, '') || '网页'
  const html = new TextDecoder().decode(bytes)
  const page = createWebPage(world, userId, { title, description: '', html, folderId, fileId, isByModel })
  return mediaOf(world).update(file, { webPage: { token: page.id, title }, folderId: null })
}

/**
 * This text is signed together with the id of a picture. It changes when the page becomes private, so that earlier
 * signatures stop working.
 */
const picturePurpose = ({ id, privacy }: WebPage): string => `${privacy ? 'private ' : ''}page ${id} picture `

/**
 * Adds a signature to the key of each picture in the page. With it, people who aren't signed in can load the picture as
 * long as the page exists. The key alone must not be enough, because expired URLs of the picture also contain it.
 */
export const signPictures = (world: World, page: WebPage): string =>
  page.html.replace(/oss:\/\/api\/media\/([\w-]+)/g, (key, id: string) =>
    mediaOf(world).find(page.userId, id) ? `${key}.${page.id}.${signMedia(world, picturePurpose(page) + id, '')}` : key,
  )

/** The file that a signed key refers to. */
export function readPictureKey(world: World, key: string): Media | undefined {
  const [id = '', token = '', signature = ''] = idOfKey(key).split('.')
  const page = allWebPagesOf(world).findOfAnyUser(token)
  const isOpen = page && isNotDeleted(page) && isSignature(world, picturePurpose(page) + id, '', signature)
  return isOpen ? mediaOf(world).find(page.userId, id) : undefined
}

const describeWebPage = (
  world: World,
  c: Context,
  { html: _html, screenshotId, fileId, isByModel, ...page }: WebPage,
) => ({
  ...page,
  token: page.id,
  isUploaded: fileId !== undefined && !isByModel,
  screenshotUrl: screenshotId ? mediaUrl(world, c, screenshotId) : '',
})

export const webPageTrash = (world: World): Trash<WebPageFields> => ({
  table: webPagesOf(world),
  describe: (page, c) => describeWebPage(world, c, page),
  atRestore: ({ userId, folderId }) => ({ folderId: existingFolder(world, userId, folderId) }),
  destroy: async (page) => {
    const { userId, screenshotId, fileId } = page
    // The file stays while a message shows it.
    const isShown = fileId && messagesWith(world, userId, fileId).length > 0
    for (const id of [screenshotId, !isShown && fileId]) {
      const file = id && mediaOf(world).find(userId, id)
      if (!file) continue
      await world.files.remove(file.id)
      mediaOf(world).remove(file)
    }
    // The record of the page is removed last, so that the deletion can be repeated after a failure.
    webPagesOf(world).remove(page)
  },
})

export function webPageRoutes(world: World) {
  const table = webPagesOf(world)
  const find = (userId: string, token: string) => findNotDeleted(table, userId, token, '网页')
  const describe = (page: WebPage, c: Context) => describeWebPage(world, c, page)

  return new Hono<SignedIn>()
    .get('/', (c) => {
      const place = c.req.query('folderId')
      const isThere = ({ folderId = null }: WebPage) => !place || folderId === (place === 'root' ? null : place)
      const pages = table.all(c.var.userId).filter((page) => isNotDeleted(page) && isThere(page))
      return c.json(pages.reverse().map((page) => describe(page, c)))
    })
    .patch('/move', async (c) => {
      const { tokens, folderId } = await readBody<{ tokens: string[]; folderId?: string | null }>(c)
      if (!Array.isArray(tokens)) throw badRequest('没有选中网页')
      // Pages that another device has deleted meanwhile are skipped.
      const pages = table.all(c.var.userId).filter((page) => isNotDeleted(page) && tokens.includes(page.id))
      if (!pages.length) throw notFound('网页')
      const place = readFolderPlace(world, c.var.userId, folderId)
      pages.forEach((page) => table.update(page, { folderId: place }))
      return c.json({ moved: pages.length })
    })
    .patch('/:token/rename', async (c) => {
      const title = asText((await readBody(c)).title).trim()
      if (!title) throw badRequest('标题不能为空')
      const page = table.update(find(c.var.userId, c.req.param('token')), { title })
      // Messages with the file that the page was made from show the name of that file.
      const file = mediaOf(world).find(page.userId, page.fileId ?? '')
      if (file) renameFile(world, file, `${title}.html`)
      return c.json(describe(page, c))
    })
    .post('/:token/screenshot', async (c) => {
      const page = find(c.var.userId, c.req.param('token'))
      const file = (await readForm(c)).get('file')
      if (!(file instanceof File)) throw badRequest('没有收到图片')
      const id = randomUUID()
      await world.files.write(id, new Uint8Array(await file.arrayBuffer()))
      // With this type the screenshot doesn't appear in the user's album.
      const fields = { type: 'thumbnail', filename: 'screenshot.jpg', mimeType: 'image/jpeg', size: file.size }
      mediaOf(world).insert(c.var.userId, { id, ...fields })
      return c.json({ screenshotUrl: describe(table.update(page, { screenshotId: id }), c).screenshotUrl })
    })
    .delete('/:token', (c, next) => {
      // After a 404, the app would say that the page is already deleted, although its owner still shares it.
      if (findShared(world, table, c.var.userId, c.req.param('token')))
        throw new ApiError(403, '这是别人分享的网页，只有作者可以删除', 'NOT_AUTHOR')
      return next()
    })
    .route('/', trashRoutes(webPageTrash(world)))
    .get('/:token', (c) => {
      const { userId } = c.var
      const token = c.req.param('token')
      const page = findShared(world, table, userId, token) ?? findOwn(table, userId, token, '网页')
      return c.json({ ...describe(page, c), html: signPictures(world, page), deleted: !isNotDeleted(page) })
    })
}
