import { read, utils, type CellAddress, type WorkSheet } from '@e965/xlsx'

export interface SheetCell {
  text: string
  rowSpan?: number
  colSpan?: number
}

/** What lies beyond is rarely read on a phone, and would hold it up for seconds. */
const MAX_ROWS = 2000
const MAX_CELLS = 20_000

export interface SheetTable {
  rows: SheetCell[][]
  /** There are more rows than these. */
  isCut: boolean
}

/** The first sheet as its cells read in the spreadsheet: dates, results and merged cells. Only text leaves here. */
export async function readFirstSheet(blob: Blob): Promise<SheetTable> {
  const options = { type: 'array', cellHTML: false, cellFormula: false, sheetRows: MAX_ROWS + 1 } as const
  const workbook = read(await blob.arrayBuffer(), options)
  const sheet = workbook.Sheets[workbook.SheetNames[0] ?? '']
  if (!sheet) throw new Error('no sheet')
  if (!sheet['!ref']) return { rows: [], isCut: false }
  const { s: from } = utils.decode_range(sheet['!ref'])
  const merges = sheet['!merges'] ?? []
  const to = lastCellOf(sheet, (address) => utils.decode_cell(address))
  const width = to.c - from.c + 1
  const last = Math.min(to.r, from.r + Math.min(MAX_ROWS, Math.ceil(MAX_CELLS / width)) - 1)
  const rows: SheetCell[][] = []
  for (let r = from.r; r <= last; r += 1) {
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
  return { rows, isCut: to.r > last }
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
