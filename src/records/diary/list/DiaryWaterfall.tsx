import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import { isPcLayoutMode } from '@/core/platform/layoutMode'
import type { DiaryEntry } from '@/services/DiariesApi'
import { VelmorineDiary } from '@/ui/icons/brandIcons'
import { useIsMobile } from '@/ui/layout/useIsMobile'
import { useLayoutMode } from '@/ui/layout/useLayoutMode'
import { useListKeyboardNavigation } from '@/ui/lists/useListKeyboardNavigation'
import { EmptyState } from '@/ui/page/EmptyState'
import { diaryDateLabel } from '../cards/diaryDay'
import { useOpenDiary } from '../cards/useOpenDiary'
import { DiaryWaterfallCard } from './DiaryWaterfallCard'
import { distributeWaterfallColumns, waterfallColumnCount } from './waterfallColumns'

interface DiaryWaterfallProps {
  diaries: readonly DiaryEntry[]
  /** It is in view, so the arrow keys are meant for it. */
  hasKeyboard: boolean
  onDelete: (id: string) => void
}

/** Diaries in columns side by side. */
export function DiaryWaterfall({ diaries, hasKeyboard, onDelete }: DiaryWaterfallProps) {
  const { mode, hasFinePointer } = useLayoutMode()
  const [activeId, setActiveId] = useState<string | null>(null)
  const openDiary = useOpenDiary()
  const { containerRef } = useListKeyboardNavigation({
    items: useMemo(() => diaries.map(({ id }) => id), [diaries]),
    activeId,
    onActiveChange: setActiveId,
    onOpen: (id) => openDiary(id, diaryDateLabel(diaries.find((diary) => diary.id === id)?.date)),
    enabled: hasKeyboard && hasFinePointer && isPcLayoutMode(mode),
  })
  const count = useColumnCount(containerRef)
  const columns = useMemo(() => distributeWaterfallColumns(diaries, count), [diaries, count])
  return (
    <div ref={containerRef} data-slot="diary-waterfall">
      {diaries.length ? (
        <div className="flex items-start gap-3">
          {columns.map((column, at) => (
            <div key={at} className="flex min-w-0 flex-1 flex-col gap-3">
              {column.map((diary) => (
                <DiaryWaterfallCard
                  key={diary.id}
                  diary={diary}
                  isActive={diary.id === activeId}
                  onOpen={openDiary}
                  onDelete={onDelete}
                />
              ))}
            </div>
          ))}
        </div>
      ) : (
        <EmptyState icon={VelmorineDiary} title="还没有日记" hint="点右上角「+」新建日记，写下今天最想记住的一件事" />
      )}
    </div>
  )
}

/** Two columns on a phone; elsewhere as many as the list itself has room for. */
function useColumnCount(container: React.RefObject<HTMLElement | null>): number {
  const isMobile = useIsMobile()
  const [width, setWidth] = useState(0)
  const measured = useRef(0)
  useLayoutEffect(() => {
    const list = container.current!
    const measure = () => {
      const now = list.getBoundingClientRect().width
      // A list that is out of view has no width; less than a pixel is the browser's rounding.
      if (!now || Math.abs(now - measured.current) < 1) return
      measured.current = now
      setWidth(now)
    }
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(list)
    return () => observer.disconnect()
  }, [container])
  if (isMobile) return 2
  return width ? waterfallColumnCount(width) : 3
}
