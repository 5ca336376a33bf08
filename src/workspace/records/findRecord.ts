import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceRecord, WorkspaceSearchRecord, WorkspaceValues } from '@/services/workspaceRecords'

/** The server's record, after it was sent with these values. */
export async function findRecord(
  dataset: string,
  { id, values }: Pick<WorkspaceRecord, 'id' | 'values'>,
): Promise<WorkspaceSearchRecord | undefined> {
  const time = Date.parse(String(values.occurred_at))
  const [from, to] = Number.isNaN(time) ? [] : [time, time + 1].map((each) => new Date(each).toISOString())
  // Without a time of their own the records stand in the order of their last change.
  const { items } = await workspaceApi.searchRecords({ dataset, from, to })
  return items.find((each) => each.id === id)
}

export const hasValues = (values: WorkspaceValues, part: WorkspaceValues): boolean =>
  Object.keys(part).every((field) => (values[field] ?? '') === (part[field] ?? ''))
