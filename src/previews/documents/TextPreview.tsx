import { PlainText } from '../frame/PlainText'
import { PreviewFailed, PreviewSpinner } from '../frame/PreviewNotices'
import { usePreparedContent } from '../frame/usePreparedContent'
import { readText } from './decodeText'

export function TextPreview({ blob }: { blob: Blob }) {
  const text = usePreparedContent(blob, readText)
  if (text.state === 'loading') return <PreviewSpinner />
  if (text.state === 'error') return <PreviewFailed text="文件预览失败，请下载后查看" />
  return <PlainText text={text.content} />
}
