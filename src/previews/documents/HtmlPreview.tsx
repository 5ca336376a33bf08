import { PreviewFailed, PreviewSpinner } from '../frame/PreviewNotices'
import { usePreparedContent } from '../frame/usePreparedContent'
import { SandboxedFrame } from '../webpages/SandboxedFrame'
import { sandboxPage } from '../webpages/sandboxPage'
import { readText } from './decodeText'

const SANDBOX = 'allow-scripts'

const readPage = async (blob: Blob): Promise<string> => sandboxPage(await readText(blob), SANDBOX)

/** An HTML file, which may come from anyone. Its scripts run, but can't reach the app or its storage. */
export function HtmlPreview({ blob }: { blob: Blob }) {
  const page = usePreparedContent(blob, readPage)
  if (page.state === 'loading') return <PreviewSpinner />
  if (page.state === 'error') return <PreviewFailed text="文件预览失败，请下载后查看" />
  return (
    <SandboxedFrame
      title="网页预览"
      page={page.content}
      sandbox={SANDBOX}
      className="block h-full min-h-[60vh] w-full grow border-0 bg-white"
    />
  )
}
