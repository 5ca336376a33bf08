import { useEffect, useMemo, useState } from 'react'
import { MarkdownRenderer } from '@/markdown/MarkdownRenderer'
import { MarkdownAssetMapProvider } from '@/markdown/media/ImageGallery'
import { buildMarkdownAssetMap } from '@/markdown/media/mediaAddresses'
import { artifactAssetsApi } from '@/services/artifactAssetsApi'
import { LoadMoreTrigger } from '@/ui/lists/LoadMoreTrigger'
import { PlainText } from '../frame/PlainText'
import { PreviewFailed, PreviewSpinner } from '../frame/PreviewNotices'
import { usePreparedContent } from '../frame/usePreparedContent'
import { readText } from './decodeText'
import { markdownPieces } from './markdownPieces'

const RELATIVE_MARKDOWN_IMAGE = /!\[[^\]]*\]\((?!https?:|data:|oss:|\/\/|#)/i
const NO_ASSETS = buildMarkdownAssetMap([])
const MAX_BYTES = 5 * 1024 * 1024

interface MarkdownPreviewProps {
  blob: Blob
  fileId?: string
  vaultMode?: boolean
}

export function MarkdownPreview({ blob, fileId, vaultMode = false }: MarkdownPreviewProps) {
  const text = usePreparedContent(blob, readText)
  const isDrawn = blob.size <= MAX_BYTES
  const hasRelativeImages = isDrawn && text.state === 'ready' && RELATIVE_MARKDOWN_IMAGE.test(text.content)
  const assets = useAssets(hasRelativeImages && !vaultMode ? fileId : undefined)
  if (text.state === 'loading') return <PreviewSpinner />
  if (text.state === 'error') return <PreviewFailed text="文件预览失败，请下载后查看" />
  if (!isDrawn)
    return (
      <>
        <p className="mb-3 text-xs text-muted-foreground">文件较长，已按纯文本显示</p>
        <PlainText text={text.content} />
      </>
    )
  return (
    <MarkdownAssetMapProvider value={assets}>
      <LongMarkdown text={text.content} />
    </MarkdownAssetMapProvider>
  )
}

/** Renders a long text piece by piece, as far as the user has scrolled. */
function LongMarkdown({ text }: { text: string }) {
  const pieces = useMemo(() => markdownPieces(text), [text])
  const [count, setCount] = useState(1)
  return (
    <>
      {pieces.slice(0, count).map((piece, at) => (
        <MarkdownRenderer key={at} content={piece} />
      ))}
      {/* With a new `key`, the trigger checks again whether the user is near the end. Otherwise loading would stop after
          a short piece. */}
      <LoadMoreTrigger
        key={count}
        hasMore={count < pieces.length}
        isLoading={false}
        onReached={() => setCount(count + 1)}
        margin="1500px"
      />
    </>
  )
}

/** The pictures that a cloud task has created together with its text. */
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
