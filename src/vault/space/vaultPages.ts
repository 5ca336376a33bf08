/**
 * Web pages of the private space. They are hidden but not encrypted, and can only be read while the space is unlocked.
 */
import { apiClient } from '@/core/http/apiClient'
import { ignoreNotFound } from '@/core/http/ApiError'
import { pathSegment } from '@/core/http/pathSegment'
import type { DriveSpace } from '@/drive/files/DriveSpace'
import { switchPagePrivacy } from '@/drive/webpages/switchPagePrivacy'
import { clearMediaCacheBansForUrls } from '@/localdata/files/mediaCacheBans'
import { refreshAfter, recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { announcePrivacyChange } from '@/media/private/privacyChanges'
import { exportHtmlFile } from '@/previews/webpages/exportHtmlFile'
import type { DriveItem, DriveWebPageRecord } from '@/services/driveApi'
import { releaseDriveItemPurge } from '@/services/driveCache'
import type { WebPage } from '@/services/WebPageApi'
import { withVaultToken } from '../api/vaultCalls'
import { retryUntilResponse } from '../transfer/retryUntilResponse'

const at = ({ webPageToken = '' }: DriveItem): string => `/pages/${pathSegment(webPageToken)}`

const readPage = async (page: DriveItem): Promise<{ title: string; html: string }> => {
  const { title, html = '' } = await withVaultToken((token) => apiClient.getWithVaultJson<WebPage>(at(page), token))
  return { title: title || page.filename, html }
}

const patch = async <T>(path: string, body: object): Promise<T> =>
  refreshAfter(
    retryUntilResponse(() => withVaultToken((token) => apiClient.patchWithVault<T>(path, token, body))),
    'vault',
  )

async function takeOut(pages: readonly DriveItem[]): Promise<string[]> {
  const moved = await switchPagePrivacy('移出', pages, (page) => patch(`${at(page)}/privacy`, { privacy: false }))
  // Allows this device to cache the pages again.
  moved.forEach(({ id }) => releaseDriveItemPurge(id))
  clearMediaCacheBansForUrls(moved.flatMap(({ thumbnailUrl }) => thumbnailUrl || []))
  if (moved.length) {
    announcePrivacyChange({ fileIds: moved.flatMap(({ webPageToken }) => webPageToken ?? []), privacy: false })
    recordsChanged('drive', 'webpage')
  }
  return moved.map(({ id }) => id)
}

const space: Pick<
  DriveSpace,
  'addressOf' | 'save' | 'moveFiles' | 'rename' | 'deleteFile' | 'switchPrivacy' | 'readPage'
> = {
  addressOf: async ({ url }) => url,
  save: async (page) => {
    const { title, html } = await readPage(page)
    await exportHtmlFile(title, html)
    return 'browser'
  },
  moveFiles: async (pages, folderId) => {
    const tokens = pages.map(({ webPageToken }) => webPageToken)
    const { moved } = await patch<{ moved: number }>('/pages/move', { tokens, folderId, privacy: true })
    return `已移动 ${moved} 个网页`
  },
  rename: async (page, title) => {
    await patch(`${at(page)}/rename?privacy=1`, { title })
    return '已重命名'
  },
  deleteFile: async (page) =>
    refreshAfter(
      retryUntilResponse(() =>
        withVaultToken((token) => apiClient.deleteWithVault(`${at(page)}?hard=1`, token)).catch(ignoreNotFound),
      ),
      'vault',
      'subscriptions',
    ),
  switchPrivacy: takeOut,
  readPage,
}

export const vaultPages = {
  list: async (folderId: string | null) =>
    withVaultToken((token) =>
      apiClient.getWithVaultJson<DriveWebPageRecord[]>(
        `/pages/privacy?folderId=${encodeURIComponent(folderId ?? 'root')}`,
        token,
      ),
    ),
  space,
}
