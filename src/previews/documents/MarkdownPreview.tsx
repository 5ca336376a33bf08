import { useEffect, useState } from 'react'
import { MarkdownRenderer } from '@/markdown/MarkdownRenderer'
import { MarkdownAssetMapProvider } from '@/markdown/media/ImageGallery'
import { buildMarkdownAssetMap } from '@/markdown/media/mediaAddresses'
import { artifactAssetsApi } from '@/services/artifactAssetsApi'
import { PreviewNotice, PreviewSpinner } from '../frame/PreviewNotices'
import { usePreparedContent } from '../frame/usePreparedContent'
import { readText } from './decodeText'

const RELATIVE_MARKDOWN_IMAGE = /!\[[^\]]*\]\((?!https?:|data:|oss:|\/\/|#)/i
const NO_ASSETS = buildMarkdownAssetMap([])

interface MarkdownPreviewProps {
  blob: Blob
  fileId?: string
  vaultMode?: boolean
}

export function MarkdownPreview({ blob, fileId, vaultMode = false }: MarkdownPreviewProps) {
  const text = usePreparedContent(blob, readText)
  const hasRelativeImages = text.state === 'ready' && RELATIVE_MARKDOWN_IMAGE.test(text.content)
  const assets = useAssets(hasRelativeImages && !vaultMode ? fileId : undefined)
  if (text.state === 'loading') return <PreviewSpinner />
  if (text.state === 'error') return <PreviewNotice text="文件预览失败，请下载后查看" />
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
