import { ApiError, isRefusal } from '@/core/http/ApiError'
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceRecord, WorkspaceValues } from '@/services/workspaceRecords'
import { findRecord, hasValues } from './findRecord'

/** The values of updates that got no response, by record id. */
const unanswered = new Map<string, WorkspaceValues>()

/**
 * Updates a record. If another device has changed the record, the server refuses the update with 409. The server also
 * refuses it if this device has already changed the record, but the response was lost. Then the user must see no error.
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
