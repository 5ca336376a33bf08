import { useEffect, useState } from 'react'
import { MarkdownRenderer } from '@/markdown/MarkdownRenderer'
import { MarkdownAssetMapProvider } from '@/markdown/media/ImageGallery'
import { buildMarkdownAssetMap } from '@/markdown/media/mediaAddresses'
import { artifactAssetsApi } from '@/services/artifactAssetsApi'
import { PlainText } from '../frame/PlainText'
import { PreviewNotice, PreviewSpinner } from '../frame/PreviewNotices'
import { usePreparedContent } from '../frame/usePreparedContent'
import { readText } from './decodeText'

const RELATIVE_MARKDOWN_IMAGE = /!\[[^\]]*\]\((?!https?:|data:|oss:|\/\/|#)/i
const NO_ASSETS = buildMarkdownAssetMap([])
/** A longer text takes seconds to set, on a phone many. */
const MAX_CHARS = 100_000

interface MarkdownPreviewProps {
  blob: Blob
  fileId?: string
  vaultMode?: boolean
}

export function MarkdownPreview({ blob, fileId, vaultMode = false }: MarkdownPreviewProps) {
  const text = usePreparedContent(blob, readText)
  const isShort = text.state === 'ready' && text.content.length <= MAX_CHARS
  const hasRelativeImages = isShort && RELATIVE_MARKDOWN_IMAGE.test(text.content)
  const assets = useAssets(hasRelativeImages && !vaultMode ? fileId : undefined)
  if (text.state === 'loading') return <PreviewSpinner />
  if (text.state === 'error') return <PreviewNotice text="文件预览失败，请下载后查看" />
  if (!isShort)
    return (
      <>
        <p className="mb-3 text-xs text-muted-foreground">文件较长，已按纯文本显示</p>
        <PlainText text={text.content} />
      </>
    )
  return (
    <MarkdownAssetMapProvider value={assets}>
      <MarkdownRenderer content={text.content} />
    </MarkdownAssetMapProvider>
  )
}

/** Pictures that a cloud task made together with its text. */
function useAssets(fileId: string | undefined) {
  const [found, setFound] = useState<{ fileId: string; assets: typeof NO_ASSETS }>()
  useEffect(() => {
    if (!fileId) return
    artifactAssetsApi.getArtifactAssets(fileId).then(
      ({ assets }) => setFound({ fileId, assets: buildMarkdownAssetMap(assets ?? []) }),
      () => undefined, // The pictures stay unresolved.
    )
  }, [fileId])
  return found && found.fileId === fileId ? found.assets : NO_ASSETS
}
