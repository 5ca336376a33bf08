import type { WorkspaceValues } from '@/services/workspaceRecords'

/** When the recorded thing happened, as the record itself tells: a moment, a bare day, or nothing. */
export const toldMoment = ({ occurred_at, scheduled_on, date }: WorkspaceValues): string =>
  [occurred_at, scheduled_on, date].find((value): value is string => typeof value === 'string' && value !== '') ?? ''

export const isBareDay = (told: string): boolean => /^\d{4}-\d{2}-\d{2}$/.test(told)
