import type { SyncFields } from '../db'

type SendMode =
  /** Sent when the record is created and when the field changes. */
  | 'written'
  /** Sent only when the record is created. */
  | 'once'
  /** Sent only when the field changes. New records needn't send it, because all have the same value. */
  | 'state'
  /** Never sent: the server sets it. */
  | 'server'
  /** Has another format on the server, and its own code to convert it. */
  | 'own'

/**
 * Defines for every field of a record when it is sent. Local copies, offline changes and the push take their fields
 * from this table. A field missing here would be lost offline, so the type requires all fields.
 */
export type FieldTable<Row extends SyncFields> = Record<Exclude<keyof Row, keyof SyncFields>, SendMode>

/** The names of the fields that are sent in one of these modes. */
export const fieldsBy = <Table extends Record<string, string>, SendMode extends Table[keyof Table]>(
  table: Table,
  ...modes: SendMode[]
) => Object.keys(table).filter((name) => modes.some((mode) => mode === table[name])) as FieldBy<Table, SendMode>[]

type FieldBy<Table, SendMode> = { [Name in keyof Table]: Table[Name] extends SendMode ? Name : never }[keyof Table] &
  string
