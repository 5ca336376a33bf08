import { db } from '@/localdata/db'

/**
 * The version of each record that the last pull has stored, by server id. If the server still has this version, and the
 * row still exists on this device, the record isn't read again. Without this map all rows would have to be read, which
 * takes seconds on a phone.
 */
export type KnownVersions = Map<string, KnownVersion>

interface KnownVersion {
  rowId: string
  /** When the record was last changed on the server. */
  time: number
}

/**
 * A part of the stored versions. Arrays of ids and times are read ten times as fast as a map. The parts are small, so
 * that reading one doesn't delay the reaction to a tap.
 */
interface Piece {
  ids: string[]
  /** null if the row has the server's id. Most rows do, and fewer texts are faster to read. */
  rowIds: (string | null)[]
  times: number[]
  /** The fields that the rows contain. When a new release adds fields, all records have to be read again. */
  fields?: string
}

const PIECE_SIZE = 1_000

/** `clearUserData` relies on the format of this key. */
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
    for (let at = 0; at < versions.length; at += PIECE_SIZE) {
      const some = versions.slice(at, at + PIECE_SIZE)
      const value: Piece = {
        ids: some.map(([id]) => id),
        rowIds: some.map(([id, { rowId }]) => (rowId === id ? null : rowId)),
        times: some.map(([, { time }]) => time),
        fields: fields.join(),
      }
      await db.syncMetadata.put({ key: keyOf(entityType, userId, at / PIECE_SIZE), value, updatedAt: new Date() })
    }
  })
}
