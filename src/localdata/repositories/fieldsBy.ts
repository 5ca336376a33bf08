import type { SyncFields } from '../db'

type Way =
  /** Goes out with the new record and with each change of it. */
  | 'written'
  /** Goes out with the new record only. */
  | 'once'
  /** Goes out with a later change only: every new record has the same. */
  | 'state'
  /** Is never sent: the server sets it. */
  | 'server'
  /** Has another form at the server, and code of its own. */
  | 'own'

/**
 * All fields of a record, each with the way it takes. The device's copies, its offline changes and the push take their
 * fields from such a table: one that was missing there would be lost without a link, and so the compiler asks for it.
 */
export type FieldTable<Row extends SyncFields> = Record<Exclude<keyof Row, keyof SyncFields>, Way>

/** The names of those that take one of these ways. */
export const fieldsBy = <Table extends Record<string, string>, Way extends Table[keyof Table]>(
  table: Table,
  ...ways: Way[]
) => Object.keys(table).filter((name) => ways.some((way) => way === table[name])) as FieldBy<Table, Way>[]

type FieldBy<Table, Way> = { [Name in keyof Table]: Table[Name] extends Way ? Name : never }[keyof Table] & string
