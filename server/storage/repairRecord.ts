/**
 * Repairs the fields that lists and searches read without a check. A single null there would break them for all
 * records, so invalid values are replaced by an empty text or list.
 */
import type { Fields } from './RecordStore.ts'

const TEXTS: Partial<Record<string, string[]>> = {
  diaries: ['content'],
  goals: ['title', 'description'],
  todos: ['title'],
  tags: ['name'],
  messages: ['content'],
  media: ['filename'],
  remoteJobs: ['title'],
}
const LISTS_OF_TEXTS: Partial<Record<string, string[]>> = { diaries: ['tags', 'imageIds', 'relatedGoalIds'] }

/** Unlike the lists above, these may be missing in a record. */
const LISTS_OF_OBJECTS: Partial<Record<string, string[]>> = { messages: ['references'] }

/** An invalid date would break a whole map or list, so it is replaced by the result of `otherwise`. */
const MOMENTS: Partial<Record<string, [name: string, otherwise: (record: Fields) => unknown]>> = {
  media: ['shotAt', () => null],
  milestones: ['date', ({ createdAt }) => String(createdAt).slice(0, 10)],
  callRecords: ['endedAt', ({ createdAt }) => createdAt],
}
const NUMBERS: Partial<Record<string, string[]>> = { focusSessions: ['actualSeconds'] }

const isObject = (value: unknown) => typeof value === 'object' && value !== null
const isText = (value: unknown) => typeof value === 'string'
const isMoment = (value: unknown) =>
  (isText(value) || typeof value === 'number') && !Number.isNaN(new Date(value as string | number).getTime())

export function repairRecord<T extends object>(kind: string, record: T): T {
  const fields = record as Fields
  for (const name of TEXTS[kind] ?? []) if (!isText(fields[name])) fields[name] = ''
  for (const name of LISTS_OF_TEXTS[kind] ?? []) {
    const list = fields[name]
    fields[name] = Array.isArray(list) ? list.filter(isText) : []
  }
  for (const name of LISTS_OF_OBJECTS[kind] ?? []) {
    const list = fields[name]
    if (list !== undefined) fields[name] = Array.isArray(list) ? list.filter(isObject) : []
  }
  for (const name of NUMBERS[kind] ?? []) if (!Number.isFinite(fields[name])) fields[name] = 0
  const [moment, otherwise] = MOMENTS[kind] ?? []
  if (moment && fields[moment] !== undefined && !isMoment(fields[moment])) fields[moment] = otherwise!(fields)
  return record
}
