import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { purgeMediaCacheForUrls } from '@/localdata/files/mediaPurge'
import { exportHtmlFile } from '@/previews/webpages/exportHtmlFile'
import { forgetWebPage } from '@/previews/webpages/forgetWebPage'
import { driveApi, type DriveItem } from '@/services/driveApi'
import { forgetDriveItems, purgeDriveItemCache } from '@/services/driveCache'
import { WebPageApi } from '@/services/WebPageApi'
import type { DriveSpace } from '../files/DriveSpace'
import { moveWebPages, renameWebPage } from './webPageEdits'

/** Nothing on this device tells of a page that is private now. */
async function forgetPrivatePage({ id, webPageToken = '', thumbnailUrl }: DriveItem): Promise<void> {
  await purgeDriveItemCache(id)
  await forgetWebPage(webPageToken)
  if (thumbnailUrl) await purgeMediaCacheForUrls([thumbnailUrl])
}

/** Gives back which have moved, and tells the user how it went. */
async function hidePages(pages: readonly DriveItem[]): Promise<string[]> {
  const results = await Promise.allSettled(pages.map(({ webPageToken = '' }) => driveApi.hideWebPage(webPageToken)))
  const hidden = pages.filter((_, at) => results[at]!.status === 'fulfilled')
  for (const page of hidden) await forgetPrivatePage(page)
  if (hidden.length === pages.length) toast.success(`已加入隐私空间（${hidden.length} 项）`)
  else {
    const failed = results.find((result) => result.status === 'rejected')
    appLogger.error('[Drive] 切换网页隐私失败', { error: failureText(failed?.reason) })
    toast.error('加入隐私空间失败，请重试')
  }
  return hidden.map(({ id }) => id)
}

/** The same place, as what lies there are web pages: other calls, and the same buttons. */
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
