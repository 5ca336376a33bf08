import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { EndOfListMarker } from '@/ui/lists/EndOfListMarker'
import { PreviewNotice, PreviewSpinner } from '../frame/PreviewNotices'
import type { SheetPiece } from './readWorkbook'
import { SheetAside } from './SheetAside'

/** The first sheet of a workbook as a table. */
export function XlsxPreview({ blob }: { blob: Blob }) {
  const { rows, hasMore, hasFailed, isReading, readOn } = useSheet(blob)
  if (hasFailed) return <PreviewNotice text="Excel 预览失败，请下载后查看" />
  if (!rows) return <PreviewSpinner />
  return (
    <>
      <div className="overflow-x-auto overflow-y-hidden rounded-inner bg-white p-2 text-sm text-black">
        <table className="w-full border-collapse">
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
      <EndOfListMarker hasMore={hasMore} isLoading={isReading} onReached={readOn} margin="1500px" />
    </>
  )
}

interface SheetState {
  rows?: SheetPiece['rows']
  hasMore: boolean
  hasFailed: boolean
  isReading: boolean
}

const UNREAD: SheetState = { hasMore: false, hasFailed: false, isReading: true }

/** Its rows as far as they were reached. */
function useSheet(blob: Blob) {
  const [state, setState] = useState(UNREAD)
  const open = useRef<SheetAside>(undefined)
  const take = (sheet: SheetAside, reading: Promise<SheetPiece>, before: SheetPiece['rows'] = []) =>
    reading.then(
      ({ rows, hasMore }) => {
        if (open.current === sheet)
          setState({ rows: [...before, ...rows], hasMore, hasFailed: false, isReading: false })
      },
      (failure: unknown) => {
        if (open.current !== sheet) return
        appLogger.error('[FileMessage] xlsx preview failed', { error: failureText(failure) })
        setState({ rows: before, hasMore: false, hasFailed: !before.length, isReading: false })
      },
    )
  const begin = useEffectEvent((sheet: SheetAside) => void take(sheet, sheet.open(blob)))
  useEffect(() => {
    const sheet = new SheetAside()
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
    void take(sheet, sheet.readOn(), state.rows)
  }
  return { ...state, readOn }
}
