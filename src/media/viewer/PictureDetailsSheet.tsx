import { Copy } from 'lucide-react'
import { useState } from 'react'
import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { ReadonlyMarkdownView } from '@/media/descriptions/ReadonlyMarkdownView'
import { Button } from '@/ui/form/Button'
import { copyWithToast } from '@/ui/form/copyWithToast'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { pictureFacts } from './pictureFacts'
import { VIEWER_SHEET_PROPS } from './viewerSheetProps'

interface PictureDetailsSheetProps {
  open: boolean
  onClose: () => void
  metadata: ImageViewerMetadata
  isDescribing: boolean
}

export function PictureDetailsSheet({ open, onClose, metadata, isDescribing }: PictureDetailsSheetProps) {
  const [isCopying, setCopying] = useState(false)
  const { aiDescription } = metadata
  const facts = pictureFacts(metadata)
  const copy = async () => {
    if (!aiDescription) return
    setCopying(true)
    await copyWithToast(aiDescription, '描述已复制', '复制失败，请重试')
    setCopying(false)
  }
  return (
    <BottomSheet
      {...VIEWER_SHEET_PROPS}
      // Transparent, so that the user still sees the picture.
      maskClassName="bg-transparent"
      open={open}
      onClose={onClose}
      title="图片详情"
      headerActions={
        <Button
          variant="ghost"
          size="icon-sm"
          aria-label="复制描述"
          title="复制描述"
          disabled={!aiDescription || isCopying}
          onClick={() => void copy()}
        >
          <Copy size={18} aria-hidden />
        </Button>
      }
      contentClassName="max-h-[55dvh] text-sm select-text group-data-[sheet-presentation=drawer]:max-h-none"
    >
      {facts.length > 0 && (
        <dl className="grid grid-cols-[4.5rem_1fr] gap-x-3 gap-y-1.5">
          {facts.map(({ label, value }) => (
            <div key={label} className="contents">
              <dt className="text-muted-foreground">{label}</dt>
              <dd className="min-w-0 wrap-anywhere tabular-nums">{value}</dd>
            </div>
          ))}
        </dl>
      )}
      {aiDescription ? (
        <div className="mt-4 border-t border-border pt-4 first:mt-0 first:border-0 first:pt-0">
          <ReadonlyMarkdownView content={aiDescription} />
        </div>
      ) : (
        <p role="status" className="mt-4 text-muted-foreground first:mt-0 empty:hidden">
          {isDescribing ? '正在生成 AI 描述…' : facts.length === 0 && '暂无更多信息'}
        </p>
      )}
    </BottomSheet>
  )
}
