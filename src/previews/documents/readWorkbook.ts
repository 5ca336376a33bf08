import { read, utils, type CellAddress, type Range, type WorkSheet } from '@e965/xlsx'

export interface SheetCell {
  text: string
  rowSpan?: number
  colSpan?: number
}

/** So many cells are drawn at once, in whole rows: a long sheet would hold up the page for seconds. */
const PIECE_CELLS = 4000

export interface SheetPiece {
  rows: SheetCell[][]
  hasMore: boolean
}

/** Gives the next rows at each call. */
type SheetReader = () => SheetPiece

/** The first sheet as its cells read in the spreadsheet: dates, results and merged cells. Only text leaves here. */
export async function openFirstSheet(blob: Blob): Promise<SheetReader> {
  const workbook = read(await blob.arrayBuffer(), { type: 'array', cellHTML: false, cellFormula: false })
  const sheet = workbook.Sheets[workbook.SheetNames[0] ?? '']
  if (!sheet) throw new Error('no sheet')
  if (!sheet['!ref']) return () => ({ rows: [], hasMore: false })
  const { s: from } = utils.decode_range(sheet['!ref'])
  const to = lastCellOf(sheet, (address) => utils.decode_cell(address))
  const height = Math.max(1, Math.floor(PIECE_CELLS / (to.c - from.c + 1)))
  let top = from.r
  return () => {
    const last = Math.min(to.r, top + height - 1)
    const rows = readRows(sheet, { s: { r: top, c: from.c }, e: { r: last, c: to.c } })
    top = last + 1
    return { rows, hasMore: last < to.r }
  }
}

function readRows(sheet: WorkSheet, { s: from, e: to }: Range): SheetCell[][] {
  const merges = (sheet['!merges'] ?? []).filter(({ s, e }) => s.r <= to.r && e.r >= from.r)
  const rows: SheetCell[][] = []
  for (let r = from.r; r <= to.r; r += 1) {
    const row: SheetCell[] = []
    for (let c = from.c; c <= to.c; c += 1) {
      const merge = merges.find(({ s, e }) => r >= s.r && r <= e.r && c >= s.c && c <= e.c)
      // Covered by the cell in its corner.
      if (merge && (merge.s.r !== r || merge.s.c !== c)) continue
      const text = cellText(sheet, utils.encode_cell({ r, c }))
      row.push(merge ? { text, rowSpan: merge.e.r - r + 1, colSpan: merge.e.c - c + 1 } : { text })
    }
    rows.push(row)
  }
  return rows
}

/** Some programs say that a sheet reaches to its last possible column: millions of empty cells. */
function lastCellOf(sheet: WorkSheet, decode: (address: string) => CellAddress): CellAddress {
  const last = { r: 0, c: 0 }
  for (const address in sheet) {
    if (address.startsWith('!') || !cellText(sheet, address)) continue
    const { r, c } = decode(address)
    last.r = Math.max(last.r, r)
    last.c = Math.max(last.c, c)
  }
  return last
}

function cellText(sheet: WorkSheet, address: string): string {
  const cell = sheet[address] as { w?: string; v?: string | number | boolean } | undefined
  return cell?.w ?? String(cell?.v ?? '')
}
