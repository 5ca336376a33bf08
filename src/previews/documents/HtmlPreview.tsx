import { useObjectUrl } from '@/core/device/useObjectUrl'
import { PreviewNotice, PreviewSpinner } from '../frame/PreviewNotices'
import { usePreparedContent } from '../frame/usePreparedContent'
import { readText } from './decodeText'

/** By an address of its own, so that the links within the page lead to its parts. */
const readPage = async (blob: Blob): Promise<Blob> =>
  new Blob([await readText(blob)], { type: 'text/html;charset=utf-8' })

/** A page from anywhere: its scripts run, but reach neither the app nor its storage. */
export function HtmlPreview({ blob }: { blob: Blob }) {
  const page = usePreparedContent(blob, readPage)
  const url = useObjectUrl(page.state === 'ready' ? page.content : undefined)
  if (page.state === 'loading') return <PreviewSpinner />
  if (page.state === 'error') return <PreviewNotice text="文件预览失败，请下载后查看" />
  return (
    <iframe
      title="网页预览"
      src={url}
      sandbox="allow-scripts"
      referrerPolicy="no-referrer"
      className="block h-full min-h-[60vh] w-full grow border-0 bg-white"
    />
  )
}
