import { useState, type ReactNode } from 'react'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { cn } from '@/ui/cn'
import { panelTransform } from '@/ui/page/swipePanels'
import { useSwipePanels } from '@/ui/page/useSwipePanels'

interface TaskPanelTrackProps {
  /** Index of the visible panel, starting at 0. */
  panel: number
  onPanelChange: (panel: number) => void
  panels: readonly ReactNode[]
}

/**
 * Panels side by side. A horizontal swipe changes the panel, except on the first one, which shows the conversation:
 * there, a swipe quotes a message.
 */
export function TaskPanelTrack({ panel, onPanelChange, panels }: TaskPanelTrackProps) {
  const [container, setContainer] = useState<HTMLElement | null>(null)
  const { offset, isDragging } = useSwipePanels({
    container,
    panel,
    panelCount: panels.length,
    onChange: onPanelChange,
    enabled: panel > 0,
  })
  return (
    <div
      ref={setContainer}
      data-testid="task-panel-track"
      className="relative min-h-0 flex-1 touch-pan-y overflow-clip"
    >
      <div
        className={cn('flex h-full', !isDragging && 'transition-transform duration-slide ease-out')}
        style={{ transform: panelTransform(panel, offset) }}
      >
        {panels.map((content, at) => (
          <div key={at} inert={at !== panel} className="flex h-full w-full shrink-0 flex-col">
            <PageActivityProvider kind="segment" active={at === panel}>
              {content}
            </PageActivityProvider>
          </div>
        ))}
      </div>
    </div>
  )
}
