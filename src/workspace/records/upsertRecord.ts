import type { WorkspaceRecord } from '@/services/workspaceRecords'

/** In place of the record with the same id; a new one comes first. */
export const upsertRecord = (rows: readonly WorkspaceRecord[], record: WorkspaceRecord): WorkspaceRecord[] =>
  rows.some(({ id }) => id === record.id) ? rows.map((row) => (row.id === record.id ? record : row)) : [record, ...rows]
