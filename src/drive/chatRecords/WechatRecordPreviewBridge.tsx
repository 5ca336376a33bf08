import type { ChatRecordPreviewProps } from '@/previews/archive/chatRecordPreview'
import { Spinner } from '@/ui/page/Spinner'
import { useWechatRecordImport } from './importing/useWechatRecordImport'
import { ChatRecordMark } from './transcript/ChatRecordMark'
import { WechatRecordTranscript } from './transcript/WechatRecordTranscript'
import { WechatRecordZipTranscript } from './zip/WechatRecordZipTranscript'

/**
 * Shows a forwarded conversation as the server has parsed it. If the server can't do that, or the file is private, the
 * device parses it.
 */
export function WechatRecordPreviewBridge({ fileId, ...file }: ChatRecordPreviewProps) {
  const state = useWechatRecordImport(fileId)
  if (state.phase === 'ready') return <WechatRecordTranscript recordId={state.recordId} />
  if (state.phase === 'importing' || state.phase === 'processing')
    return (
      <div role="status" className="m-auto flex max-w-full flex-col items-center gap-2 py-16 text-sm">
        <Spinner />
        正在整理聊天记录…
        <span className="max-w-full truncate text-xs text-muted-foreground">{file.filename}</span>
      </div>
    )
  const hasFailed = state.phase === 'failed'
  return (
    <div className="grid gap-4">
      <p role="status" className="flex items-center gap-3 rounded-card bg-fill p-3 text-sm">
        <ChatRecordMark />
        <span>
          {hasFailed ? state.notice : '无法整理该文件，已按原文件预览'}
          {hasFailed && state.reason && <span className="block text-xs text-muted-foreground">{state.reason}</span>}
        </span>
      </p>
      <div className="min-w-0">
        <WechatRecordZipTranscript {...file} />
      </div>
    </div>
  )
}
