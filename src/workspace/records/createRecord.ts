import { doOnce } from '@/core/http/doOnce'
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceRecord } from '@/services/workspaceRecords'
import { findRecord, hasValues } from './findRecord'

/** New records whose request failed: it may have arrived all the same. */
const uncertain = new Set<string>()

/**
 * Sends a new record. Sent again, it makes no second one, and what was changed since the first try is kept. The same
 * holds for one that another tab may have sent.
 */
export async function createRecord(
  datasetId: string,
  record: Pick<WorkspaceRecord, 'id' | 'values'>,
  isShared = false,
): Promise<void> {
  const { id, values } = record
  const isRepeated = isShared || uncertain.has(id)
  uncertain.add(id)
  const create = () => workspaceApi.createRecord(datasetId, record)
  // The server answers with the record of the first try, as that was.
  const { values: before = values, revision = 1 } = await doOnce(create, () => findRecord(datasetId, record))
  if (isRepeated && !hasValues(before, values)) await workspaceApi.updateRecord(datasetId, { id, revision }, values)
  uncertain.delete(id)
}
