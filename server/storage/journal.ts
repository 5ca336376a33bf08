/** The file in which earlier versions kept their records: one change a line, the last line of a record holds. */
import { closeSync, existsSync, openSync, readSync } from 'node:fs'
import { StringDecoder } from 'node:string_decoder'
import type { Stored } from './RecordStore.ts'

type JournalLine = [table: string, id: string, record: Stored | null]

/** A line that a crash cut short costs only itself. */
export function* readJournal(file: string): Generator<JournalLine> {
  if (!existsSync(file)) return
  for (const text of readLines(file)) {
    const line = parseLine(text)
    if (line) yield line
  }
}

/** Piece by piece: the whole file may be longer than a string can be. */
function* readLines(file: string): Generator<string> {
  const handle = openSync(file, 'r')
  const decoder = new StringDecoder('utf8')
  const piece = Buffer.alloc(1 << 20)
  let rest = ''
  for (let size; (size = readSync(handle, piece)) > 0;) {
    const lines = (rest + decoder.write(piece.subarray(0, size))).split('\n')
    rest = lines.pop()!
    yield* lines
  }
  closeSync(handle)
  yield rest
}

function parseLine(text: string): JournalLine | undefined {
  try {
    const line = JSON.parse(text) as JournalLine
    return Array.isArray(line) ? line : undefined
  } catch {
    return undefined
  }
}
