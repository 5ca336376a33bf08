import { ApiError, isRefusal } from '@/core/http/ApiError'
import { doOnce } from '@/core/http/doOnce'
import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceRecord, WorkspaceValues } from '@/services/workspaceRecords'
import { findRecord, hasValues } from './findRecord'

/** What was sent last of a record without an answer, by its id. */
const unanswered = new Map<string, WorkspaceValues>()

/**
 * Changes a record. The server refuses one of an older state; when it is this device's own change, whose answer was
 * lost, that made it older, it is no refusal.
 */
export async function updateRecord(dataset: string, record: WorkspaceRecord, values: WorkspaceValues): Promise<void> {
  const { id } = record
  const find = (sent: WorkspaceValues) => findRecord(dataset, { id, values: { ...record.values, ...sent } })
  const send = async (revision: number) => {
    const isSaved = async () => hasValues((await find(values))?.values ?? {}, values)
    try {
      await doOnce(() => workspaceApi.updateRecord(dataset, { id, revision }, values), isSaved)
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
    if (!before || !(failure instanceof ApiError) || failure.status !== 409) throw failure
    const now = await find(before)
    if (!now || !hasValues(now.values, before)) throw failure
    await send(now.revision)
  }
}
