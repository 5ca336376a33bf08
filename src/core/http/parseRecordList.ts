/**
 * The ids and times of all records in a list. A caller compares them with its own copies, and reads only the records
 * that have changed.
 */
export interface RecordHeads {
  ids: string[]
  /** When the server last changed each record. */
  times: number[]
}

interface Listed {
  id: string
  updatedAt: string
}

/**
 * Parses a response, which is a list or has one in `data`. The `read` function of the result returns the records at the
 * given positions.
 */
export async function parseRecordList(body: Blob) {
  const answer = JSON.parse(await body.text()) as Listed[] | { data: Listed[] }
  const records = Array.isArray(answer) ? answer : answer.data
  const heads: RecordHeads = {
    ids: records.map(({ id }) => id),
    times: records.map(({ updatedAt }) => Date.parse(updatedAt)),
  }
  return { heads, read: (places: readonly number[]): unknown[] => places.map((place) => records[place]) }
}
