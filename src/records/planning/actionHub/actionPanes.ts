import type { ComponentType, Ref } from 'react'
import type { ActionSegment } from '@/core/pages/actionHub'

/** What the page's header asks of the segment on view. */
export interface ActionPaneHandle {
  create: () => void
  /** A search of its own; else the app's search opens. */
  search?: () => void
}

export interface ActionPane {
  /** It scrolls by itself. `usePageActivity` tells whether it is on view; without a handle there is no button. */
  Pane: ComponentType<{ ref?: Ref<ActionPaneHandle> }>
  /** Names the button that makes something new. */
  createLabel: string
  searchHref?: string
  searchLabel?: string
}

/** What stands in each segment of the action page. Features give theirs in `app/bindings/`. */
const panes: Partial<Record<ActionSegment, ActionPane>> = {}

export const registerActionPane = (segment: ActionSegment, pane: ActionPane): void => void (panes[segment] = pane)
export const actionPaneOf = (segment: ActionSegment): ActionPane | undefined => panes[segment]
