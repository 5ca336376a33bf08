import type { WorkspaceRecord } from '@/services/workspaceRecords'

/** Replaces the record with the same id, or adds a new one at the start. */
export const upsertRecord = (rows: readonly WorkspaceRecord[], record: WorkspaceRecord): WorkspaceRecord[] =>
  rows.some(({ id }) => id === record.id) ? rows.map((row) => (row.id === record.id ? record : row)) : [record, ...rows]
