import { workspaceApi } from '@/services/workspaceApi'
import type { WorkspaceRecord, WorkspaceSearchRecord, WorkspaceValues } from '@/services/workspaceRecords'

/** Looks up a record on the server, to find out whether a request without a response has succeeded. */
export async function findRecord(
  dataset: string,
  { id, values }: Pick<WorkspaceRecord, 'id' | 'values'>,
): Promise<WorkspaceSearchRecord | undefined> {
  const time = Date.parse(String(values.occurred_at))
  const [from, to] = Number.isNaN(time) ? [] : [time, time + 1].map((each) => new Date(each).toISOString())
  let cursor: string | undefined
  // Without `occurred_at` the record may be on any page, so all pages are searched.
  do {
    const { items, nextCursor } = await workspaceApi.searchRecords({ dataset, from, to, cursor })
    const found = items.find((each) => each.id === id)
    if (found) return found
    cursor = nextCursor ?? undefined
  } while (cursor)
  return undefined
}

export const hasValues = (values: WorkspaceValues, part: WorkspaceValues): boolean =>
  Object.keys(part).every((field) => (values[field] ?? '') === (part[field] ?? ''))
