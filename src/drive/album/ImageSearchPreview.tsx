import { CalendarDays, ChevronLeft, ChevronRight, User, X } from 'lucide-react'
import { Dialog } from 'radix-ui'
import { ReadonlyMarkdownView } from '@/media/descriptions/ReadonlyMarkdownView'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import { openImageViewer } from '@/media/viewer/openImageViewer'
import { cn } from '@/ui/cn'
import { useOverlayClose } from '@/ui/overlays/useOverlayClose'
import { formatSearchResultDay } from './formatSearchResultDay'
import type { ImageSearchResult } from './useImageSearch'

interface ImageSearchPreviewProps {
  results: readonly ImageSearchResult[]
  index: number
  onSelect: (index: number) => void
  onClose: () => void
  /** Called after a result was deleted in the image viewer. */
  onDeleted: () => void
}

const ROUND = 'grid size-10 place-items-center rounded-full bg-muted/80'

/**
 * One search result with the people who were recognised and its description. A click on the picture opens the viewer.
 */
export const ImageSearchPreview = (props: ImageSearchPreviewProps) => (
  <Dialog.Root open onOpenChange={props.onClose}>
    <Dialog.Portal>
      <Preview {...props} />
    </Dialog.Portal>
  </Dialog.Root>
)

function Preview({ results, index, onSelect, onClose, onDeleted }: ImageSearchPreviewProps) {
  const { guards, closer } = useOverlayClose()
  const { url, aiDescription, createdAt, faces } = results[index]!
  const open = () =>
    openImageViewer(
      url,
      results.map((result) => result.url),
      { explicitIndex: index, metadataList: results.map(describe), onDeleted },
    )
  return (
    <Dialog.Content
      data-palette-preview="purple"
      aria-describedby={undefined}
      onClick={({ target, currentTarget }) => target === currentTarget && onClose()}
      className="fade fixed inset-0 z-sheet flex flex-col items-center gap-4 bg-black/95 px-gutter pt-[calc(var(--safe-area-top)+1rem)] pb-[calc(var(--safe-area-bottom)+1.5rem)] outline-none"
      {...guards}
    >
      {closer}
      <Dialog.Title className="sr-only">照片预览</Dialog.Title>
      <button type="button" aria-label="关闭预览" onClick={onClose} className={cn(ROUND, 'self-end')}>
        <X size={20} aria-hidden />
      </button>
      {Boolean(faces?.length) && (
        <ul className="flex gap-4 text-xs">
          {faces!.map(({ personName }) => (
            <li key={personName} className="grid justify-items-center gap-1">
              <span className={ROUND}>
                <User size={20} aria-hidden />
              </span>
              {personName}
            </li>
          ))}
        </ul>
      )}
      <button
        type="button"
        aria-label="查看大图"
        onClick={open}
        className="flex min-h-0 max-w-full flex-1 cursor-zoom-in"
      >
        <OfflineAwareImage
          key={url}
          src={url}
          alt={aiDescription || '预览'}
          className="m-auto max-h-full max-w-full object-contain"
        />
      </button>
      {index > 0 && <Arrow label="上一张" side="left-4" icon={ChevronLeft} onClick={() => onSelect(index - 1)} />}
      {index < results.length - 1 && (
        <Arrow label="下一张" side="right-4" icon={ChevronRight} onClick={() => onSelect(index + 1)} />
      )}
      <div className="grid max-h-32 w-full max-w-page gap-1 overflow-y-auto text-sm">
        <span className="flex items-center gap-1.5 text-xs text-muted-foreground">
          <CalendarDays size={14} aria-hidden />
          {formatSearchResultDay(createdAt)}
        </span>
        {aiDescription && <ReadonlyMarkdownView content={aiDescription} />}
      </div>
    </Dialog.Content>
  )
}

const describe = ({ id, url, aiDescription, createdAt }: ImageSearchResult) => ({
  fileId: id,
  sourceUrl: url,
  aiDescription: aiDescription ?? undefined,
  createdAt: createdAt ?? undefined,
})

interface ArrowProps {
  label: string
  side: string
  icon: typeof ChevronLeft
  onClick: () => void
}

const Arrow = ({ label, side, icon: Icon, onClick }: ArrowProps) => (
  <button
    type="button"
    aria-label={label}
    onClick={onClick}
    className={cn(ROUND, 'absolute top-1/2 -translate-y-1/2', side)}
  >
    <Icon size={20} aria-hidden />
  </button>
)
