import { ApiError } from '@/core/http/ApiError'
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceRecord } from '@/services/workspaceRecords'
import { findRecord } from './findRecord'

/**
 * Deletes a record. If another device has changed it meanwhile, the server refuses the old revision. The user has
 * confirmed the deletion, so the newest revision is deleted then.
 */
export async function removeRecord(datasetId: string, record: WorkspaceRecord): Promise<void> {
  try {
    await workspaceApi.removeRecord(datasetId, record)
  } catch (failure) {
    if (!(failure instanceof ApiError) || failure.status !== 409) throw failure
    const newest = await findRecord(datasetId, { id: record.id, values: {} })
    if (newest) await workspaceApi.removeRecord(datasetId, newest)
  }
}
