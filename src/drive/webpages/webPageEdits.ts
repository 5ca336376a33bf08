import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { getDataOwner } from '@/localdata/currentUser'
import type { OutboxItem } from '@/localdata/db'
import { dropQueuedFields } from '@/localdata/outbox/dropQueuedFields'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { updateInCache } from '@/localdata/queryCache/removeFromCache'
import { driveApi, type DriveItem } from '@/services/driveApi'
import { enqueueDriveWebPageUpdate, webPageEditKey, type WebPageEdit } from '@/services/driveWebPageEdits'

type Change = Pick<WebPageEdit, 'name'> | Pick<WebPageEdit, 'folderId'>

/**
 * Changes pages and returns whether the server has received the change. If the server can't be reached, the change is
 * queued. Throws if the server refuses the change.
 */
async function changePages(pages: readonly DriveItem[], change: Change, send: () => Promise<unknown>) {
  const owner = getDataOwner()
  const isSent = networkStatusMonitor.canRequest() && (await hasArrived(send))
  // If another user has signed in meanwhile, the change must not end up in their queue.
  if (getDataOwner() !== owner) return isSent
  for (const { id, webPageToken: token = '' } of pages) {
    // An older change in the queue would overwrite this one later, so the older one is deleted. If the older one is
    // already being sent, this change is queued too, so that it arrives last.
    const isLastWord = isSent && (await dropQueuedFields(webPageEditKey(token), Object.keys(change)))
    if (!isLastWord) await enqueueDriveWebPageUpdate({ token, id, privacy: false, ...change })
  }
  recordsChanged('drive')
  return isSent
}

async function hasArrived(send: () => Promise<unknown>): Promise<boolean> {
  try {
    await send()
    return true
  } catch (failure) {
    if (shouldUseLocalFallback(failure)) return false
    throw failure
  }
}

export async function renameWebPage(page: DriveItem, name: string): Promise<string> {
  const { webPageToken = '' } = page
  const isSent = await changePages([page], { name }, () => driveApi.renameWebPage(webPageToken, name))
  // The open page shows its new name at once, also offline.
  await updateInCache('webpage', webPageToken, () => ({ title: name }))
  return isSent ? '已重命名' : '已重命名（离线，联网后自动同步）'
}

export async function moveWebPages(pages: readonly DriveItem[], folderId: string | null): Promise<string> {
  let moved = pages.length
  const isSent = await changePages(pages, { folderId }, async () => {
    const tokens = pages.map(({ webPageToken = '' }) => webPageToken)
    moved = (await driveApi.moveWebPages(tokens, folderId)).moved
  })
  return `已移动 ${moved} 个网页${isSent ? '' : '（离线，联网后自动同步）'}`
}

/** Sends a change that was queued while offline. */
export async function sendWebPageEdit({ payload }: OutboxItem): Promise<void> {
  const { token, name, folderId } = payload as WebPageEdit
  if (name) await driveApi.renameWebPage(token, name)
  if (folderId !== undefined) await driveApi.moveWebPages([token], folderId)
}
