import { toast } from 'sonner'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { clearMediaCacheBansForUrls } from '@/localdata/files/mediaCacheBans'
import { purgeMediaCacheForUrls } from '@/localdata/files/mediaPurge'
import { announcePrivacyChange } from '@/media/private/privacyChanges'
import { followPrivateFiles } from '@/media/private/vaultFiles'
import { exportHtmlFile } from '@/previews/webpages/exportHtmlFile'
import { deleteWebPageCopies, forgetWebPage } from '@/previews/webpages/forgetWebPage'
import { driveApi, type DriveItem } from '@/services/driveApi'
import { forgetDriveItems, purgeDriveItemCache, releaseDriveItemPurge } from '@/services/driveCache'
import { WebPageApi } from '@/services/WebPageApi'
import type { DriveSpace } from '../files/DriveSpace'
import { switchPagePrivacy } from './switchPagePrivacy'
import { moveWebPages, renameWebPage } from './webPageEdits'

/** Deletes the local copies of a page that becomes private: cached data, the page itself and its thumbnail. */
async function deleteCopies({ id, webPageToken = '', thumbnailUrl }: DriveItem): Promise<void> {
  await purgeDriveItemCache(id)
  await deleteWebPageCopies(webPageToken)
  if (thumbnailUrl) await purgeMediaCacheForUrls([thumbnailUrl])
}

async function hidePages(pages: readonly DriveItem[]): Promise<string[]> {
  // Offline, the pages can't be moved, so their copies on this device are still needed.
  if (!networkStatusMonitor.canRequest()) {
    toast.error('加入隐私空间失败，请重试')
    return []
  }
  // Removes the local copies before the request. Otherwise copies of a private page could stay on the device if the
  // response is lost.
  for (const page of pages) await deleteCopies(page)
  const hidden = await switchPagePrivacy('加入', pages, ({ webPageToken = '' }) =>
    driveApi.hideWebPage(webPageToken, async () =>
      (await WebPageApi.list()).every(({ token }) => token !== webPageToken),
    ),
  )
  for (const { id, thumbnailUrl = '' } of pages.filter((page) => !hidden.includes(page))) {
    releaseDriveItemPurge(id)
    clearMediaCacheBansForUrls([thumbnailUrl ?? ''])
  }
  const tokens = hidden.flatMap(({ webPageToken }) => webPageToken ?? [])
  await Promise.all(tokens.map(forgetWebPage))
  if (tokens.length) announcePrivacyChange({ fileIds: tokens, privacy: true })
  // An uploaded web page also appears as a file in conversations. This removes the local copies of that file.
  followPrivateFiles(tokens)
  return hidden.map(({ id }) => id)
}

/** The same space, but with the API calls for web pages instead of those for files. */
export const webPageSpace = (space: DriveSpace): DriveSpace => ({
  ...space,
  save: async ({ webPageToken = '' }, name) => {
    const { title, html = '' } = await WebPageApi.getByToken(webPageToken)
    await exportHtmlFile(title || name, html)
    return 'browser'
  },
  moveFiles: moveWebPages,
  rename: renameWebPage,
  deleteFile: async ({ webPageToken = '' }) => {
    await WebPageApi.remove(webPageToken)
    await forgetWebPage(webPageToken)
  },
  forgetFiles: forgetDriveItems,
  switchPrivacy: hidePages,
})
