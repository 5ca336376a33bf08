import type { ComponentType, Ref } from 'react'
import type { ActionSegment } from '@/core/pages/actionHub'

/** What the page's header can call in the visible tab. */
export interface ActionPaneHandle {
  create: () => void
  /** Opens the tab's own search. Without it, the app's search opens. */
  search?: () => void
}

export interface ActionPane {
  /**
   * The tab's content, which scrolls by itself. It can find out with `usePageActivity` whether it is visible. The
   * header shows a create button only if the component sets its `ref`.
   */
  Pane: ComponentType<{ ref?: Ref<ActionPaneHandle> }>
  /** The label of the button that creates something. */
  createLabel: string
  searchHref?: string
  searchLabel?: string
}

/** The content of each tab of the action page. Features register theirs in `app/bindings/`. */
const panes: Partial<Record<ActionSegment, ActionPane>> = {}

export const registerActionPane = (segment: ActionSegment, pane: ActionPane): void => void (panes[segment] = pane)
export const actionPaneOf = (segment: ActionSegment): ActionPane | undefined => panes[segment]
