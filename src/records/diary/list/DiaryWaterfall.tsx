import { useId, useMemo, useState } from 'react'
import { useToday } from '@/core/activity/useToday'
import { isPcLayoutMode } from '@/core/platform/layoutMode'
import type { DiaryEntry } from '@/services/DiariesApi'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { useListKeyboardNavigation } from '@/ui/lists/useListKeyboardNavigation'
import { diaryDateLabel } from '../cards/diaryDay'
import { useOpenDiary } from '../cards/useOpenDiary'
import { cutColumn } from './columnPieces'
import { DiaryWaterfallCard } from './DiaryWaterfallCard'
import { tabByDate } from './tabByDate'
import { useWaterfallView } from './useWaterfallView'
import { distributeWaterfallColumns, waterfallColumnCount } from './waterfallColumns'

interface DiaryWaterfallProps {
  diaries: readonly DiaryEntry[]
  /** True while the list is in view. The arrow keys then move from diary to diary. */
  hasKeyboard: boolean
  onDelete: (id: string) => void
}

/** Diaries in columns side by side. */
export function DiaryWaterfall({ diaries, hasKeyboard, onDelete }: DiaryWaterfallProps) {
  const { mode, hasFinePointer } = useLayoutMode()
  const [activeId, setActiveId] = useState<string | null>(null)
  const [openedId, setOpenedId] = useState<string>()
  const today = useToday()
  const openDiary = useOpenDiary()
  const open = (id: string, title: string) => {
    setOpenedId(id)
    openDiary(id, title)
  }
  const ids = useMemo(() => diaries.map(({ id }) => id), [diaries])
  const { containerRef } = useListKeyboardNavigation({
    items: ids,
    activeId,
    onActiveChange: setActiveId,
    onOpen: (id) => open(id, diaryDateLabel(diaries.find((diary) => diary.id === id)?.date, today)),
    enabled: hasKeyboard && hasFinePointer && isPcLayoutMode(mode),
  })
  const isMobile = useIsMobile()
  const view = useWaterfallView(containerRef, { diaries, openedId })
  const count = isMobile ? 2 : view.width ? waterfallColumnCount(view.width) : 3
  const columns = useMemo(() => distributeWaterfallColumns(diaries, count), [diaries, count])
  const columnWidth = (view.width - (count - 1) * view.rem * 0.75) / count
  const pieces = columns.map((column) => cutColumn(column, { ...view, columnWidth }, [activeId, view.anchorId]))
  const drawn = new Set(pieces.flat().map((piece) => typeof piece === 'object' && piece.id))
  const prefix = useId()
  return (
    <div
      ref={containerRef}
      data-slot="diary-waterfall"
      // Screen readers read the cards by date, not column by column.
      aria-owns={ids.flatMap((id) => (drawn.has(id) ? `${prefix}${id}` : [])).join(' ') || undefined}
      onKeyDown={(event) => tabByDate(event, ids)}
    >
      <div className="flex items-start gap-3">
        {pieces.map((column, at) => (
          <div key={at} className="min-w-0 flex-1">
            {column.map((piece, place) =>
              typeof piece === 'number' ? (
                <div key={place} style={{ height: piece }} />
              ) : (
                <div key={piece.id} id={`${prefix}${piece.id}`} data-item-id={piece.id} className="pb-3">
                  <DiaryWaterfallCard
                    diary={piece}
                    today={today}
                    isActive={piece.id === activeId}
                    onOpen={open}
                    onDelete={onDelete}
                  />
                </div>
              ),
            )}
          </div>
        ))}
      </div>
    </div>
  )
}
