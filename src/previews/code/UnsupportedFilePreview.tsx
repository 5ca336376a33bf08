import { FileText } from 'lucide-react'
import { useState } from 'react'
import { formatPreviewSize } from '@/media/files/fileKinds'
import { Button } from '@/ui/form/Button'
import { isLikelyUtf8Text } from '../documents/decodeText'
import { PlainText } from '../frame/PlainText'
import type { PreviewedFile } from '../frame/PreviewedFileContext'
import { PreviewDownloadFallback, PreviewSpinner } from '../frame/PreviewNotices'

interface UnsupportedFilePreviewProps extends PreviewedFile {
  blob: Blob
}

type State = { step: 'notice' | 'reading' | 'binary' } | { step: 'text'; text: string }

async function readAsText(blob: Blob): Promise<State> {
  try {
    const bytes = new Uint8Array(await blob.arrayBuffer())
    return isLikelyUtf8Text(bytes) ? { step: 'text', text: new TextDecoder().decode(bytes) } : { step: 'binary' }
  } catch {
    return { step: 'binary' }
  }
}

/** A file of an unknown kind. The user can try to open it as text. */
export function UnsupportedFilePreview({ blob, ...file }: UnsupportedFilePreviewProps) {
  const [state, setState] = useState<State>({ step: 'notice' })
  const goBack = () => setState({ step: 'notice' })
  const read = async () => {
    setState({ step: 'reading' })
    setState(await readAsText(blob))
  }
  switch (state.step) {
    case 'reading':
      return <PreviewSpinner />
    case 'binary':
      return (
        <PreviewDownloadFallback
          {...file}
          text="该文件不是 UTF-8 文本，无法按文本方式打开"
          extraAction={
            <Button variant="outline" onClick={goBack}>
              返回
            </Button>
          }
        />
      )
    case 'text':
      return (
        <>
          <div className="mb-3 flex items-center gap-2 text-xs text-muted-foreground">
            <FileText size={16} aria-hidden />
            <span className="grow">已按文本打开 · {formatPreviewSize(blob.size)}</span>
            <Button variant="secondary" size="sm" onClick={goBack}>
              返回
            </Button>
          </div>
          <PlainText text={state.text} />
        </>
      )
    default:
      return (
        <PreviewDownloadFallback
          {...file}
          text="该文件类型暂不支持在线预览"
          extraAction={
            <Button onClick={() => void read()}>
              <FileText size={16} aria-hidden />
              以文本打开
            </Button>
          }
        />
      )
  }
}
