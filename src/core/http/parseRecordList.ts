/** What tells whether a record has to be read. */
export interface RecordHeads {
  ids: string[]
  /** When the server last changed each of them. */
  times: number[]
}

interface Listed {
  id: string
  updatedAt: string
}

/** Reads the server's answer, a list or a page that holds one, and gives its records by their places in it. */
export async function parseRecordList(body: Blob) {
  const answer = JSON.parse(await body.text()) as Listed[] | { data: Listed[] }
  const records = Array.isArray(answer) ? answer : answer.data
  const heads: RecordHeads = {
    ids: records.map(({ id }) => id),
    times: records.map(({ updatedAt }) => Date.parse(updatedAt)),
  }
  return { heads, read: (places: readonly number[]): unknown[] => places.map((place) => records[place]) }
}
