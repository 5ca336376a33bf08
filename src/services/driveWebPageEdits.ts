import type { OutboxItem } from '@/localdata/db'
import { enqueueOfflineWrite, readWaiting } from '@/localdata/outbox/outbox'
import { withDatabaseTimeout } from '@/localdata/withDatabaseTimeout'
import type { DriveWebPageRecord, FolderPlace } from './driveApi'
import { getCachedDriveItem } from './driveCache'

/** A change of a web page that was made offline. */
export interface WebPageEdit {
  token: string
  /** The id under which this device caches the page. */
  id: string
  name?: string
  /** Null is the top level. */
  folderId?: string | null
  privacy: boolean
}

const ENTITY = 'drive-webpage'

export const webPageEditKey = (token: string): string => `${ENTITY}:${token}`

/** Merges the change into a queued one of the same page: otherwise moving the page would undo its new title. */
export const enqueueDriveWebPageUpdate = (edit: WebPageEdit): Promise<OutboxItem> =>
  enqueueOfflineWrite({
    entity: ENTITY,
    action: 'update',
    payload: edit,
    idempotencyKey: webPageEditKey(edit.token),
    localId: edit.token,
    mergePayload: 'shallow',
  })

/** Applies the queued changes to the web pages of a folder. */
export async function withPendingEdits(
  pages: readonly DriveWebPageRecord[],
  place: FolderPlace,
): Promise<DriveWebPageRecord[]> {
  const edits = new Map(
    ((await withDatabaseTimeout(readWaiting<WebPageEdit>(ENTITY))) ?? []).map((edit) => [edit.token, edit]),
  )
  if (!edits.size) return [...pages]
  const isHere = (folderId: string | null | undefined) => place === undefined || folderId === place
  const staying = pages.filter(({ token }) => {
    const edit = edits.get(token)
    return edit?.folderId === undefined || isHere(edit.folderId)
  })
  const known = new Set(pages.map(({ token }) => token))
  const moved = [...edits.values()].filter(({ token, folderId }) => folderId !== undefined && !known.has(token))
  const arriving = await Promise.all(
    moved.filter(({ folderId }) => isHere(folderId)).map(({ id }) => getCachedDriveItem<DriveWebPageRecord>(id)),
  )
  return [...staying, ...arriving.filter((page) => page !== null)]
    .map((page) => ({ ...page, title: edits.get(page.token)?.name ?? page.title }))
    .sort((one, other) => Date.parse(other.createdAt) - Date.parse(one.createdAt))
}
