import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceRecord } from '@/services/workspaceRecords'

/** New records whose request failed: it may have arrived all the same. */
const uncertain = new Set<string>()

/** Sends a new record. Sent again, it makes no second one, and what was changed since the first try is kept. */
export async function createRecord(datasetId: string, record: Pick<WorkspaceRecord, 'id' | 'values'>): Promise<void> {
  const { id, values } = record
  const isRepeated = uncertain.has(id)
  uncertain.add(id)
  // The server answers with the record of the first try, as that was.
  const { values: before = values, revision = 1 } = await workspaceApi.createRecord(datasetId, record)
  const isOlder = isRepeated && Object.keys(values).some((field) => before[field] !== values[field])
  if (isOlder) await workspaceApi.updateRecord(datasetId, { id, revision }, values)
  uncertain.delete(id)
}
