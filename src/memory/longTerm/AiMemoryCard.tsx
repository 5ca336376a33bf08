import { ChevronRight, Pencil, Pin, Trash2 } from 'lucide-react'
import { useLayoutEffect, useRef, useState } from 'react'
import { formatDateKey } from '@/core/text/dateTexts'
import { ReadonlyMarkdownView } from '@/media/descriptions/ReadonlyMarkdownView'
import { MEMORY_CATEGORY_LABELS, MEMORY_SOURCE_LABELS, type AiMemory } from '@/services/memoriesApi'
import { cn } from '@/ui/cn'
import { Card } from '@/ui/page/Card'
import { Spinner } from '@/ui/page/Spinner'

interface AiMemoryCardProps {
  memory: AiMemory
  /** A change of this memory is being saved. */
  isBusy: boolean
  onRead: () => void
  onPin: () => void
  onEdit: () => void
  onDelete: () => void
}

export function AiMemoryCard({ memory, isBusy, onRead, onPin, onEdit, onDelete }: AiMemoryCardProps) {
  const { content, kind, pinned, source, updatedAt } = memory
  const { preview, isClamped } = useClamped()
  const button = cn(
    'ui-control grid size-11 shrink-0 place-items-center rounded-control text-muted-foreground hover:bg-fill',
    'disabled:cursor-not-allowed',
  )
  return (
    <Card className="py-3.5 pr-2 pb-2 pl-4">
      <div
        ref={preview}
        inert={isClamped}
        className={cn(
          'max-h-24 overflow-hidden pr-2 text-base wrap-anywhere md:text-sm [&_.markdown>*]:mt-0',
          isClamped && 'mask-[linear-gradient(#000_75%,transparent)]',
        )}
      >
        <ReadonlyMarkdownView content={content} />
      </div>
      {isClamped && (
        <button
          type="button"
          onClick={onRead}
          className="relative mt-1 inline-flex items-center gap-1 text-xs after:absolute after:-inset-3"
        >
          查看全文
          <ChevronRight size={14} aria-hidden />
        </button>
      )}
      <footer className="mt-1.5 flex items-center text-xs text-muted-foreground">
        <div className="min-w-0 grow">
          <p>
            <b className="font-semibold text-foreground">{MEMORY_CATEGORY_LABELS[kind] ?? kind}</b>
            {pinned && <span className="text-primary"> · 每轮都带上</span>}
          </p>
          <p className="tabular-nums">
            {MEMORY_SOURCE_LABELS[source] ?? source} · <time dateTime={updatedAt}>{formatDateKey(updatedAt)}</time>
          </p>
        </div>
        <button
          type="button"
          aria-pressed={pinned}
          aria-label={pinned ? '取消每轮都带上' : '设为每轮都带上'}
          disabled={isBusy}
          onClick={onPin}
          className={cn(button, pinned && 'text-primary')}
        >
          <Pin size={18} aria-hidden fill={pinned ? 'currentColor' : 'none'} />
        </button>
        <button type="button" aria-label="编辑" disabled={isBusy} onClick={onEdit} className={button}>
          <Pencil size={18} aria-hidden />
        </button>
        <button type="button" aria-label="删除" disabled={isBusy} onClick={onDelete} className={button}>
          {isBusy ? <Spinner className="size-4.5" /> : <Trash2 size={18} aria-hidden />}
        </button>
      </footer>
    </Card>
  )
}

/** Whether the text is longer than the box shows. It is measured again when images and fonts have loaded. */
function useClamped() {
  const preview = useRef<HTMLDivElement>(null)
  const [isClamped, setClamped] = useState(false)
  useLayoutEffect(() => {
    const box = preview.current!
    const measure = () => setClamped(box.scrollHeight > box.clientHeight + 1)
    measure()
    const sizes = new ResizeObserver(measure)
    sizes.observe(box)
    const changes = new MutationObserver(measure)
    changes.observe(box, { childList: true, subtree: true, characterData: true })
    return () => {
      sizes.disconnect()
      changes.disconnect()
    }
  }, [])
  return { preview, isClamped }
}
