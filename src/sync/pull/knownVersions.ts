import { db } from '@/localdata/db'

/**
 * Which version of each of the server's records the last pull has left here, and in which row. A row only ever becomes
 * newer: while it stands, the same version needs no second look. To read the rows themselves takes a phone seconds.
 */
export type KnownVersions = Map<string, KnownVersion>

interface KnownVersion {
  rowId: string
  /** When the server had changed the record. */
  time: number
}

/** Lists of ids and times are read ten times as fast as a map; of very long ones a tap would feel it. */
interface Piece {
  ids: string[]
  /** Nothing where it is the server's: most are, and each further text takes its time. */
  rowIds: (string | null)[]
  times: number[]
  /** What the rows hold of a record: a release that knows further fields has to read all of them again. */
  fields?: string
}

const AT_ONCE = 1_000

/** `clearUserData` knows them by this name. */
const keyOf = (entityType: string, userId: string, piece: number | '' = ''): string =>
  `${entityType}-versions:${userId}:${piece}`

export async function readKnownVersions(
  entityType: string,
  userId: string,
  fields: readonly string[],
): Promise<KnownVersions> {
  const known: KnownVersions = new Map()
  for (let piece = 0; ; piece += 1) {
    const row = await db.syncMetadata.get(keyOf(entityType, userId, piece))
    if (!row) return known
    const { ids, rowIds, times, fields: copied } = row.value as Piece
    if (copied !== fields.join()) return new Map()
    for (const [at, id] of ids.entries()) known.set(id, { rowId: rowIds[at] ?? id, time: times[at]! })
  }
}

export function storeKnownVersions(
  entityType: string,
  userId: string,
  fields: readonly string[],
  known: KnownVersions,
): Promise<void> {
  const versions = [...known]
  return db.transaction('rw', db.syncMetadata, async () => {
    await db.syncMetadata.where('key').startsWith(keyOf(entityType, userId)).delete()
    for (let at = 0; at < versions.length; at += AT_ONCE) {
      const some = versions.slice(at, at + AT_ONCE)
      const value: Piece = {
        ids: some.map(([id]) => id),
        rowIds: some.map(([id, { rowId }]) => (rowId === id ? null : rowId)),
        times: some.map(([, { time }]) => time),
        fields: fields.join(),
      }
      await db.syncMetadata.put({ key: keyOf(entityType, userId, at / AT_ONCE), value, updatedAt: new Date() })
    }
  })
}
