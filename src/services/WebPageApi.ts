import { apiClient } from '@/core/http/apiClient'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { sets } from '@/core/http/writes'
import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { updateInCache } from '@/localdata/queryCache/removeFromCache'

/** A page that the assistant has made or the user has uploaded. Lists may leave out its html. */
export interface WebPage {
  id: string
  /** Identifies the page in every path, link and card. */
  token: string
  title?: string
  /** An introduction to the page, in markdown. */
  description?: string
  html?: string
  createdAt: string
  isUploaded?: boolean
  screenshotUrl?: string
  deleted?: boolean
  deletedAt?: string
}

const at = (token: string): string => `/pages/${pathSegment(token)}`

export const WebPageApi = {
  getByToken: async (token: string) => apiClient.get<WebPage>(at(token)),
  list: () => apiClient.get<WebPage[]>('/pages'),
  getTrash: () => apiClient.get<WebPage[]>('/pages/trash'),
  /** Moves the page to the trash. */
  remove: async (token: string) => refreshAfter(deleteOnce(at(token)), 'webpage'),
  restore: async (token: string) => refreshAfter(sets.post(`${at(token)}/restore`), 'webpage'),
  /** Also deletes the file from which the page was made, if there is one. */
  permanentDelete: async (token: string) => refreshAfter(deleteOnce(`${at(token)}/permanent`), 'webpage'),
  emptyTrash: () => refreshAfter(deleteOnce('/pages/trash/empty'), 'webpage'),

  /** Also adds the screenshot to the cached lists: otherwise every visit would make a new one. */
  async uploadScreenshot(token: string, image: Blob): Promise<{ screenshotUrl?: string }> {
    const form = new FormData()
    form.append('file', image, 'screenshot.jpg')
    const { screenshotUrl } = await sets.post<{ screenshotUrl?: string }>(`${at(token)}/screenshot`, form)
    // In the drive's lists, the screenshot of a page is called `thumbnailUrl`.
    const addPicture = (page: object) => ('webPageToken' in page ? { thumbnailUrl: screenshotUrl } : { screenshotUrl })
    if (screenshotUrl) await Promise.all(['webpage', 'drive'].map((each) => updateInCache(each, token, addPicture)))
    return { screenshotUrl }
  },
}
