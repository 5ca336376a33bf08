import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceRecord, WorkspaceValues } from '@/services/workspaceRecords'
import { findRecord, hasValues } from './findRecord'

/** Ids of new records whose request failed. The server may have saved them anyway. */
const uncertain = new Set<string>()

/**
 * Creates a record. If the first try has already created it, a retry only updates its values. If another tab may have
 * created the record, `written` must contain only the values that the user has entered in this tab. All other fields
 * then keep the other tab's values.
 */
export async function createRecord(
  datasetId: string,
  record: Pick<WorkspaceRecord, 'id' | 'values'>,
  written?: WorkspaceValues,
): Promise<void> {
  const { id, values } = record
  const latest = written ?? (uncertain.has(id) ? values : {})
  uncertain.add(id)
  // If the record already exists, the server returns it unchanged, so the latest values are sent as an update.
  const { values: before = values, revision = 1 } = await workspaceApi.createRecord(datasetId, record)
  const look = async () => {
    const found = await findRecord(datasetId, record)
    return found && hasValues(found.values, latest) ? found : undefined
  }
  if (!hasValues(before, latest)) await workspaceApi.updateRecord(datasetId, { id, revision }, latest, look)
  uncertain.delete(id)
}
