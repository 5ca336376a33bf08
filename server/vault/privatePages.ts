/**
 * Web pages in the private space. They are hidden, and can only be read while the space is unlocked. Requests for other
 * pages go on to the next route.
 */
import { Hono, type Context } from 'hono'
import { deleteArchivesWith } from '../exporting/exports.ts'
import { badRequest, notFound } from '../http/errors.ts'
import { asText, readBody } from '../http/readRequest.ts'
import { allMediaOf, type Media } from '../media.ts'
import { deleteFilePermanently, filesWithWords } from '../media/uploadedFiles.ts'
import { existingFolder } from '../resources/driveFolderTable.ts'
import { isNotDeleted } from '../resources/trash.ts'
import { allWebPagesOf, signPictures, type WebPage } from '../resources/webPages.ts'
import type { SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { hideWords, showWords } from './hiddenWords.ts'
import { refreshUsesOfFile } from './privateFiles.ts'
import { privatePagesOf, readVaultPlace } from './vaultFolders.ts'
import { objectUrl } from './vaultObjects.ts'
import { checkOpenVault } from './vaultTokens.ts'

/** The screenshot of the page, and the uploaded file from which the page was made. */
const filesOf = (world: World, { userId, screenshotId, fileId }: WebPage) =>
  [screenshotId, fileId].flatMap((id) => allMediaOf(world).find(userId, id ?? '') ?? [])

export function setPagePrivacy(world: World, page: WebPage, privacy: boolean): void {
  if (!!page.privacy === privacy) return
  if (privacy) for (const id of [page.id, page.fileId]) if (id) deleteArchivesWith(world, page.userId, id)
  const media = allMediaOf(world)
  for (const file of filesOf(world, page)) {
    if (privacy) media.update(file, { privacy, hiddenWords: hideWords(world, file) })
    else showWords(world, media.update(file, { privacy: undefined }))
    refreshUsesOfFile(world, file, privacy)
  }
  // The page returns to its folder, or to the top level if the folder was deleted meanwhile.
  const folderId = privacy ? page.folderId : existingFolder(world, page.userId, page.folderId)
  const changes = { privacy: privacy || undefined, vaultFolderId: null, folderId }
  const hiddenWords = privacy ? hideWords(world, page, 'webPages') : page.hiddenWords
  const changed = allWebPagesOf(world).update(page, { ...changes, hiddenWords })
  if (!privacy) showWords(world, changed, 'webPages')
}

/**
 * Finds the web page that was made from an uploaded file. The private space lists only the page, not its file. So a
 * request to make the file private has to make the page private.
 */
export function pageOfFile(world: World, { userId, webPage }: Media): WebPage | undefined {
  const page = allWebPagesOf(world).find(userId, webPage?.token ?? '')
  return page && isNotDeleted(page) ? page : undefined
}

export async function deletePrivatePage(world: World, page: WebPage): Promise<void> {
  for (const { userId, id } of filesOf(world, page)) await deleteFilePermanently(world, userId, id)
  allWebPagesOf(world).remove(page)
}

export function privatePageRoutes(world: World) {
  const table = allWebPagesOf(world)
  const describe = (
    { html: _html, screenshotId, fileId: _fileId, hiddenWords: _words, ...page }: WebPage,
    c: Context,
  ) => ({
    ...page,
    token: page.id,
    screenshotUrl: screenshotId ? objectUrl(world, c, screenshotId) : '',
  })
  /** The requested page if it is private. Throws while the space is locked. */
  const find = (c: Context<SignedIn>): WebPage | undefined => {
    const page = table.find(c.var.userId, c.req.param('token') ?? '')
    if (!page?.privacy) return undefined
    checkOpenVault(world, c)
    return page
  }
  return new Hono<SignedIn>()
    .get('/privacy', (c) => {
      checkOpenVault(world, c)
      const place = c.req.query('folderId')
      const isThere = ({ vaultFolderId }: WebPage) => !place || (vaultFolderId ?? 'root') === place
      const pages = privatePagesOf(world, c.var.userId).filter((page) => isNotDeleted(page) && isThere(page))
      const withWords = filesWithWords(world, c.var.userId)
      const describeListed = (page: WebPage) => ({
        ...describe(page, c),
        hasWords: withWords.has(page.fileId ?? ''),
      })
      return c.json(pages.reverse().map(describeListed))
    })
    .patch('/move', async (c, next) => {
      const { tokens, folderId, privacy } = await readBody(c)
      if (privacy !== true) return next()
      checkOpenVault(world, c)
      if (!Array.isArray(tokens)) throw badRequest('没有选中网页')
      const place = readVaultPlace(world, c.var.userId, folderId)
      const pages = privatePagesOf(world, c.var.userId).filter(({ id }) => tokens.includes(id))
      pages.forEach((page) => table.update(page, { vaultFolderId: place }))
      return c.json({ moved: pages.length })
    })
    .patch('/:token/privacy', async (c) => {
      const { privacy } = await readBody(c)
      if (privacy !== true) checkOpenVault(world, c)
      const page = table.find(c.var.userId, c.req.param('token'))
      if (!page || !isNotDeleted(page)) throw notFound('网页')
      setPagePrivacy(world, page, privacy === true)
      return c.json({ message: 'ok' })
    })
    .patch('/:token/rename', async (c, next) => {
      const page = find(c)
      if (!page) return next()
      const title = asText((await readBody(c)).title).trim()
      if (!title) throw badRequest('标题不能为空')
      return c.json(describe(table.update(page, { title }), c))
    })
    .delete('/:token', async (c, next) => {
      const page = find(c)
      if (!page) return next()
      await deletePrivatePage(world, page)
      return c.json({ message: 'ok' })
    })
    .get('/:token', (c, next) => {
      const page = find(c)
      return page
        ? Promise.resolve(c.json({ ...describe(page, c), html: signPictures(world, page), deleted: false }))
        : next()
    })
}
