import { memo } from 'react'
import { CodeTokens } from '@/markdown/MarkdownCode'
import { PlainText } from '../frame/PlainText'
import { PreviewFailed, PreviewSpinner } from '../frame/PreviewNotices'
import { usePreparedContent } from '../frame/usePreparedContent'
import { CODE_PREVIEW_MAX_LINES, readCode } from './readCode'

interface CodePreviewProps {
  blob: Blob
  filename: string
}

/** Source code with line numbers, and with syntax highlighting unless the file is too large. */
export function CodePreview({ blob, filename }: CodePreviewProps) {
  const code = usePreparedContent(blob, (content) => readCode(content, filename), 'code preview failed')
  if (code.state === 'loading') return <PreviewSpinner />
  if (code.state === 'error') return <PreviewFailed text="文件预览失败，请下载后查看" />
  const { tokens, plain, lineCount, totalLines, language, notice } = code.content
  const isCut = totalLines > lineCount
  return (
    <>
      <p className="mb-2 flex flex-wrap gap-x-3 text-xs text-muted-foreground">
        <span>{language?.label ?? '纯文本'}</span>
        <span>{lineCount} 行</span>
        {isCut && (
          <span className="text-warning">
            文件较长，仅显示前 {CODE_PREVIEW_MAX_LINES} 行（共 {totalLines} 行）
          </span>
        )}
        {notice && <span className="text-warning">{notice}</span>}
      </p>
      {plain !== undefined ? (
        <PlainText text={plain} />
      ) : (
        <div
          tabIndex={0}
          className="markdown overflow-x-auto rounded-card border border-border bg-card font-mono text-sm leading-6"
        >
          <div className="flex w-max min-w-full">
            <LineNumbers count={lineCount} />
            <code className="block! grow bg-transparent! p-3! text-[length:inherit]! leading-[inherit]! whitespace-pre">
              <CodeTokens tokens={tokens} />
            </code>
          </div>
        </div>
      )}
    </>
  )
}

const LineNumbers = memo(function LineNumbers({ count }: { count: number }) {
  return (
    <div
      aria-hidden
      className="sticky left-0 border-r border-border bg-card px-3 py-3 text-right whitespace-pre text-muted-foreground select-none"
    >
      {Array.from({ length: count }, (_, at) => at + 1).join('\n')}
    </div>
  )
})
