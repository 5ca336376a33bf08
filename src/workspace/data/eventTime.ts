import type { WorkspaceValues } from '@/services/workspaceRecords'

/** The time that was entered in a record: a timestamp, a date without a time, or an empty string if there is none. */
export const eventTime = ({ occurred_at, scheduled_on, date }: WorkspaceValues): string =>
  [occurred_at, scheduled_on, date].find((value): value is string => typeof value === 'string' && value !== '') ?? ''

export const isDateOnly = (time: string): boolean => /^\d{4}-\d{2}-\d{2}$/.test(time)
