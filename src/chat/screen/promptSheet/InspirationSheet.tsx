import { ChevronRight } from 'lucide-react'
import { BottomSheet } from '@/ui/overlays/BottomSheet'

/** A ready-made request. */
export interface InspirationItem {
  id: string
  emoji: string
  title: string
  subtitle: string
  /** What goes into the composer. */
  prompt: string
  /** The scene in which the assistant answers it, where that is a special one. */
  scene?: string
}

interface InspirationSheetProps {
  open: boolean
  onClose: () => void
  items: readonly InspirationItem[]
  onPick: (item: InspirationItem) => void
  layerClassName?: string
}

/** Requests to choose from, for whoever does not know how to begin. */
export const InspirationSheet = ({ open, onClose, items, onPick, layerClassName }: InspirationSheetProps) => (
  <BottomSheet
    open={open}
    onClose={onClose}
    title="灵感"
    ariaLabel="灵感"
    className="max-h-[88dvh]"
    contentClassName="px-2 pt-1"
    layerClassName={layerClassName}
  >
    {items.map((item) => (
      <button
        key={item.id}
        type="button"
        onClick={() => onPick(item)}
        className="flex min-h-row w-full items-center gap-3 rounded-inner px-2 py-2.5 text-left hover:bg-fill"
      >
        <span aria-hidden className="w-7 shrink-0 text-center text-xl">
          {item.emoji}
        </span>
        <span className="min-w-0 flex-1">
          <span className="block truncate text-base">{item.title}</span>
          <span className="block truncate text-xs text-muted-foreground">{item.subtitle}</span>
        </span>
        <ChevronRight size={16} aria-hidden className="shrink-0 text-muted-foreground" />
      </button>
    ))}
  </BottomSheet>
)
