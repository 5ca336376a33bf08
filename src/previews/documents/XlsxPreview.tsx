import { PreviewNotice, PreviewSpinner } from '../frame/PreviewNotices'
import { usePreparedContent } from '../frame/usePreparedContent'
import { readSheetAside } from './readSheetAside'

/** The first sheet of a workbook as a table. */
export function XlsxPreview({ blob }: { blob: Blob }) {
  const sheet = usePreparedContent(blob, readSheetAside, 'xlsx preview failed')
  if (sheet.state === 'loading') return <PreviewSpinner />
  if (sheet.state === 'error') return <PreviewNotice text="Excel 预览失败，请下载后查看" />
  const { rows, isCut } = sheet.content
  return (
    <div className="overflow-x-auto rounded-inner bg-white p-2 text-sm text-black">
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
      {isCut && <p className="p-2 text-xs">表格较长，仅显示前 {rows.length} 行，其余请下载后查看</p>}
    </div>
  )
}
