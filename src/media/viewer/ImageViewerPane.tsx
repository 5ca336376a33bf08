import { ChevronLeft, ChevronRight, Maximize2 } from 'lucide-react'
import { useState } from 'react'
import { OfflineAwareImage } from '@/media/images/OfflineAwareImage'
import type { DetailPaneEntry } from '@/shell/pane/paneEntry'
import { cn } from '@/ui/cn'
import { Button } from '@/ui/form/Button'
import { openImageViewer } from './openImageViewer'

type ImageEntry = Extract<DetailPaneEntry, { kind: 'image' }>

/** Pictures in the detail pane beside the page. */
export function ImageViewerPane({ entry }: { entry: ImageEntry }) {
  const { key, urls, title, vaultMode } = entry
  const opened = `${key} ${entry.index}`
  const [shown, setShown] = useState({ opened, index: entry.index })
  if (shown.opened !== opened) setShown({ opened, index: entry.index })
  const index = Math.min(Math.max(0, shown.index), Math.max(0, urls.length - 1))
  const url = urls[index] ?? ''
  const go = (next: number) => setShown({ opened, index: next })
  return (
    <div className="flex h-full flex-col">
      <div className="relative grid min-h-0 flex-1 place-items-center bg-fill">
        {url && (
          <OfflineAwareImage
            key={url}
            src={url}
            alt={title || '图片'}
            cacheable={!vaultMode}
            placeholderSize="block"
            className="absolute inset-0 size-full object-contain"
          />
        )}
        {urls.length > 1 && (
          <>
            <PageButton
              label="上一张"
              side="left-3"
              icon={ChevronLeft}
              disabled={!index}
              onClick={() => go(index - 1)}
            />
            <PageButton
              label="下一张"
              side="right-3"
              icon={ChevronRight}
              disabled={index === urls.length - 1}
              onClick={() => go(index + 1)}
            />
          </>
        )}
      </div>
      <footer className="flex shrink-0 items-center justify-between border-t border-border px-4 py-2 text-sm text-muted-foreground tabular-nums">
        <span>{urls.length > 1 && `${index + 1} / ${urls.length}`}</span>
        <Button
          variant="ghost"
          size="sm"
          title="在大图查看器中打开"
          onClick={() => openImageViewer(url, urls, { explicitIndex: index, vaultMode })}
        >
          <Maximize2 size={16} aria-hidden />
          全屏
        </Button>
      </footer>
    </div>
  )
}

interface PageButtonProps {
  label: string
  side: string
  icon: typeof ChevronLeft
  disabled: boolean
  onClick: () => void
}

const PageButton = ({ label, side, icon: Icon, disabled, onClick }: PageButtonProps) => (
  <button
    type="button"
    aria-label={label}
    disabled={disabled}
    onClick={onClick}
    className={cn(
      'absolute top-1/2 grid size-10 -translate-y-1/2 place-items-center rounded-full bg-black/50 text-white disabled:opacity-40',
      side,
    )}
  >
    <Icon size={20} aria-hidden />
  </button>
)
