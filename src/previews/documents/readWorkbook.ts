import { read, SSF, utils, type CellAddress, type Range, type WorkBook, type WorkSheet } from '@e965/xlsx'
import { checkOfficeFile } from './checkOfficeFile'

export interface SheetCell {
  text: string
  rowSpan?: number
  colSpan?: number
}

/** How many cells are drawn at once, in whole rows. A long sheet would block the page for seconds. */
const PIECE_CELLS = 1500

export interface SheetPiece {
  rows: SheetCell[][]
  /** The width of each column in ems, so that its longest text fits. Cells over several columns don't count. */
  widths: readonly number[]
  hasMore: boolean
}

/** Returns the next rows at each call. */
type SheetReader = () => SheetPiece

/** Reads the first sheet. Cells have the text that the spreadsheet shows, such as formatted dates and results. */
export async function openFirstSheet(blob: Blob): Promise<SheetReader> {
  // Newer workbooks are ZIP archives. A small one may be too large for the memory when unpacked, and crash the app.
  if ((await blob.slice(0, 2).text()) === 'PK') await checkOfficeFile(blob)
  const workbook = readSheets(await blob.arrayBuffer())
  const sheet = workbook.Sheets[workbook.SheetNames[0] ?? '']
  if (!sheet) throw new Error('no sheet')
  if (!sheet['!ref']) return () => ({ rows: [], widths: [], hasMore: false })
  const { s: from } = utils.decode_range(sheet['!ref'])
  const { last: to, widths: all } = measure(sheet, (address) => utils.decode_cell(address))
  const widths = Array.from({ length: to.c - from.c + 1 }, (_, at) => all[from.c + at] ?? 1)
  const height = Math.max(1, Math.floor(PIECE_CELLS / widths.length))
  let top = from.r
  return () => {
    const last = Math.min(to.r, top + height - 1)
    const rows = readRows(sheet, { s: { r: top, c: from.c }, e: { r: last, c: to.c } })
    top = last + 1
    return { rows, widths, hasMore: last < to.r }
  }
}

/**
 * Finds a formula without a stored result. Some programs write such files, because Excel calculates the results when it
 * opens them. Formulas with a text result (`t="str"`) are left out, because their result may really be empty.
 */
const UNCALCULATED = /<c(?![^>]* t="str")[^>]*><f[^>]*>[^<]*<\/f>(<v *\/>|<v><\/v>)?<\/c>/

function readSheets(bytes: ArrayBuffer): WorkBook {
  const options = { type: 'array', cellHTML: false, cellNF: true } as const
  const workbook = read(bytes, { ...options, cellFormula: false, bookFiles: true })
  const { files = {} } = workbook as { files?: Record<string, { content: Uint8Array }> }
  const isUncalculated = Object.keys(files).some(
    (name) => name.includes('/worksheets/') && UNCALCULATED.test(new TextDecoder().decode(files[name]!.content)),
  )
  // The library returns formulas without a result only if it also returns all empty cells. That takes three times as
  // long, so it is only done for workbooks that have such formulas.
  return isUncalculated ? read(bytes, { ...options, sheetStubs: true }) : workbook
}

function readRows(sheet: WorkSheet, { s: from, e: to }: Range): SheetCell[][] {
  // Each piece is a separate table, so a merged cell that continues in the next piece begins again there.
  const merges = (sheet['!merges'] ?? [])
    .filter(({ s, e }) => s.r <= to.r && e.r >= from.r)
    .map(({ s, e }) => ({ corner: s, top: Math.max(s.r, from.r), left: s.c, bottom: Math.min(e.r, to.r), right: e.c }))
  const rows: SheetCell[][] = []
  for (let r = from.r; r <= to.r; r += 1) {
    const row: SheetCell[] = []
    for (let c = from.c; c <= to.c; c += 1) {
      const merge = merges.find(({ top, left, bottom, right }) => r >= top && r <= bottom && c >= left && c <= right)
      // This cell is covered by a merged one, so it is left out.
      if (merge && (merge.top !== r || merge.left !== c)) continue
      const isGoingOn = merge && merge.corner.r < r
      const text = isGoingOn ? '' : cellText(sheet, utils.encode_cell({ r, c }))
      row.push(merge ? { text, rowSpan: merge.bottom - r + 1, colSpan: merge.right - c + 1 } : { text })
    }
    rows.push(row)
  }
  return rows
}

/**
 * Finds the last row and column with content, and the width of each column. The range in the file isn't reliable: some
 * programs write the largest possible one, with millions of empty cells.
 */
function measure(sheet: WorkSheet, decode: (address: string) => CellAddress) {
  const last = { r: -1, c: -1 }
  const widths: number[] = []
  // Horizontally merged cells, such as a title above the table, don't count for the width of a column.
  const titles = new Set(sheet['!merges']?.filter(({ s, e }) => e.c > s.c).map(({ s }) => utils.encode_cell(s)))
  for (const address in sheet) {
    const text = address.startsWith('!') ? '' : cellText(sheet, address)
    if (!text) continue
    const { r, c } = decode(address)
    last.r = Math.max(last.r, r)
    last.c = Math.max(last.c, c)
    if (!titles.has(address)) widths[c] = Math.max(widths[c] ?? 0, widthOf(text))
  }
  return { last, widths }
}

const WIDE_SIGN = /[\u1100-\uffff]/g

/** The width of a text in em: 1 for a Chinese character, about 0.6 for others. */
function widthOf(text: string): number {
  const wide = text.match(WIDE_SIGN)?.length ?? 0
  return wide + (text.length - wide) * 0.6
}

function cellText(sheet: WorkSheet, address: string): string {
  const cell = sheet[address] as
    | { t: string; w?: string; v?: string | number | boolean; z?: string; f?: string }
    | undefined
  if (cell?.t === 'z') return cell.f ? `=${cell.f}` : ''
  const text = cell?.w ?? formatAgain(cell?.v, cell?.z) ?? String(cell?.v ?? '')
  return text.replace(CUT_EMOJI, (sign) => String.fromCodePoint(sign.charCodeAt(0) + 0x10000))
}

/** The library reads `&#x1f61c;` (😜) as `\uf61c`, because it cuts the code to 16 bits. This finds such characters. */
const CUT_EMOJI = /[\uf300-\uf6ff]/g

/** The parts of a number format that are already quoted, in brackets or escaped, and characters outside of ASCII. */
const QUOTED_OR_NON_ASCII = /"[^"]*"|\[[^\]]*\]|[\\_*].|[^\u0020-\u007e]+/gu

/**
 * Formats a number that the library could not format. It rejects formats such as `¥#,##0.00` and `0.00万`, unless the
 * `¥` and the `万` are quoted.
 */
function formatAgain(value: unknown, format?: string): string | undefined {
  if (typeof value !== 'number' || !format) return undefined
  const quoted = format.replace(QUOTED_OR_NON_ASCII, (part) => (/^["[\\_*]/.test(part) ? part : `"${part}"`))
  try {
    return SSF.format(quoted, value) as string
  } catch {
    return undefined
  }
}
