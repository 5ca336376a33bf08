import { memo, useEffect, useEffectEvent, useRef, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { LoadMoreTrigger } from '@/ui/lists/LoadMoreTrigger'
import { PreviewFailed, PreviewSpinner } from '../frame/PreviewNotices'
import type { SheetPiece } from './readWorkbook'
import { SheetLoader } from './SheetLoader'

/** The first sheet of a workbook as a table. */
export function XlsxPreview({ blob }: { blob: Blob }) {
  const { pieces, hasMore, hasFailed, isReading, readOn } = useSheet(blob)
  if (hasFailed) return <PreviewFailed text="Excel 预览失败，请下载后查看" />
  if (!pieces.length) return <PreviewSpinner />
  // The notice has a download button, because the other sheets may have content.
  if (!pieces[0]!.rows.length) return <PreviewFailed text="第一张工作表为空" />
  return (
    <>
      <div className="overflow-x-auto overflow-y-hidden rounded-inner bg-white p-2 text-sm text-black">
        {pieces.map((piece, at) => (
          <SheetRows key={at} {...piece} />
        ))}
      </div>
      {/* With a new `key`, the trigger checks again whether the user is near the last row. */}
      <LoadMoreTrigger key={pieces.length} hasMore={hasMore} isLoading={isReading} onReached={readOn} margin="1500px" />
    </>
  )
}

/** The height of a row with its borders, in em. */
const ROW_HEIGHT = 2.35
const PADDING = 1.25

/**
 * One piece of the sheet as a separate table. All pieces have the same column widths, so the browser can skip the
 * layout of those that are far from the screen.
 */
const SheetRows = memo(function SheetRows({ rows, widths }: SheetPiece) {
  const width = widths.reduce((sum, each) => sum + each + PADDING, 0)
  return (
    <div
      className="min-w-full [content-visibility:auto]"
      style={{ width: `${width}em`, containIntrinsicHeight: `auto ${rows.length * ROW_HEIGHT}em` }}
    >
      <table className="w-full table-fixed border-collapse">
        <colgroup>
          {widths.map((each, at) => (
            <col key={at} style={{ width: `${each + PADDING}em` }} />
          ))}
        </colgroup>
        <tbody>
          {rows.map((row, at) => (
            <tr key={at}>
              {row.map(({ text, ...span }, place) => (
                <td key={place} {...span} className="border border-black/15 px-2 py-1.5 text-left whitespace-nowrap">
                  {text}
                </td>
              ))}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
})

interface SheetState {
  pieces: readonly SheetPiece[]
  hasMore: boolean
  hasFailed: boolean
  isReading: boolean
}

const UNREAD: SheetState = { pieces: [], hasMore: false, hasFailed: false, isReading: true }

/** Reads the sheet piece by piece, as far as the user has scrolled. */
function useSheet(blob: Blob) {
  const [state, setState] = useState(UNREAD)
  const open = useRef<SheetLoader>(undefined)
  const take = (sheet: SheetLoader, reading: Promise<SheetPiece>, before: readonly SheetPiece[] = []) =>
    reading.then(
      (piece) => {
        if (open.current === sheet)
          setState({ pieces: [...before, piece], hasMore: piece.hasMore, hasFailed: false, isReading: false })
      },
      (failure: unknown) => {
        if (open.current !== sheet) return
        appLogger.error('[FileMessage] xlsx preview failed', { error: failureText(failure) })
        setState({ pieces: before, hasMore: false, hasFailed: !before.length, isReading: false })
      },
    )
  const begin = useEffectEvent((sheet: SheetLoader) => void take(sheet, sheet.open(blob)))
  useEffect(() => {
    const sheet = new SheetLoader()
    open.current = sheet
    begin(sheet)
    return () => {
      open.current = undefined
      sheet.close()
    }
  }, [blob])
  const readOn = () => {
    const sheet = open.current
    if (!sheet) return
    setState({ ...state, isReading: true })
    void take(sheet, sheet.readOn(), state.pieces)
  }
  return { ...state, readOn }
}
