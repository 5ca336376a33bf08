import type { ComponentType } from 'react'
import type { MemorySegment } from '@/core/pages/pageSegments'

export interface MemoryPane {
  /**
   * The content of the segment, with its own scrolling element. `usePageActivity` tells it whether the user sees it.
   */
  Pane: ComponentType
  /** Shown in the header while the segment is in view, such as a button that creates something. */
  Action?: ComponentType
  /** The composer for messages to the assistant about this segment. It is docked at the lower edge. */
  Dock?: ComponentType
}

/** The panes of the memory page, by segment. Features give theirs in `app/bindings/`. */
const panes: Partial<Record<MemorySegment, MemoryPane>> = {}

export const registerMemoryPane = (segment: MemorySegment, pane: MemoryPane): void => void (panes[segment] = pane)
export const memoryPaneOf = (segment: MemorySegment): MemoryPane | undefined => panes[segment]
