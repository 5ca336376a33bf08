import { ApiError, isRefusal } from '@/core/http/ApiError'
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceRecord, WorkspaceValues } from '@/services/workspaceRecords'
import { findRecord, hasValues } from './findRecord'

/** The values of updates that got no response, by record id. */
const unanswered = new Map<string, WorkspaceValues>()

/**
 * Updates a record. The server answers 409 if the revision is outdated. That is no conflict if this device's own update
 * made it outdated: the response was lost, or the browser has sent the request twice.
 */
export async function updateRecord(dataset: string, record: WorkspaceRecord, values: WorkspaceValues): Promise<void> {
  const { id } = record
  const findWith = async (sent: WorkspaceValues) => {
    const found = await findRecord(dataset, { id, values: { ...record.values, ...sent } })
    return found && hasValues(found.values, sent) ? found : undefined
  }
  const send = async (revision: number) => {
    try {
      await workspaceApi.updateRecord(dataset, { id, revision }, values, () => findWith(values))
      unanswered.delete(id)
    } catch (failure) {
      if (!isRefusal(failure)) unanswered.set(id, values)
      throw failure
    }
  }
  const before = unanswered.get(id)
  try {
    await send(record.revision)
  } catch (failure) {
    if (!(failure instanceof ApiError) || failure.status !== 409) throw failure
    if (await findWith(values)) return
    const own = before && (await findWith(before))
    if (!own) throw failure
    await send(own.revision)
  }
}
