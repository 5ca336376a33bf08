import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceRecord, WorkspaceValues } from '@/services/workspaceRecords'
import { findRecord, hasValues } from './findRecord'

/** New records whose request failed: it may have arrived all the same. */
const uncertain = new Set<string>()

/**
 * Sends a new record. Sent again, it makes no second one, and what was changed since the first try is kept. One that
 * another tab may have sent keeps what stands in it, apart from what was written here.
 */
export async function createRecord(
  datasetId: string,
  record: Pick<WorkspaceRecord, 'id' | 'values'>,
  written?: WorkspaceValues,
): Promise<void> {
  const { id, values } = record
  const latest = written ?? (uncertain.has(id) ? values : {})
  uncertain.add(id)
  // The server answers with the record of the first try, as that was.
  const { values: before = values, revision = 1 } = await workspaceApi.createRecord(datasetId, record)
  const look = async () => {
    const found = await findRecord(datasetId, record)
    return found && hasValues(found.values, latest)
  }
  if (!hasValues(before, latest)) await workspaceApi.updateRecord(datasetId, { id, revision }, latest, look)
  uncertain.delete(id)
}
