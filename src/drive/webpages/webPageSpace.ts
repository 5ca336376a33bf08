import { exportHtmlFile } from '@/previews/webpages/exportHtmlFile'
import { forgetWebPage } from '@/previews/webpages/forgetWebPage'
import { WebPageApi } from '@/services/WebPageApi'
import type { DriveSpace } from '../files/DriveSpace'
import { moveWebPages, renameWebPage } from './webPageEdits'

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
  forgetFiles: async () => undefined,
  // There is no private space for pages yet.
  switchPrivacy: undefined,
})
