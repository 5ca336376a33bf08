import type { ReactNode } from 'react'
import type { DetailPaneEntry, DetailPaneKind } from './paneEntry'

export interface PaneViewProps<Kind extends DetailPaneKind = DetailPaneKind> {
  entry: Extract<DetailPaneEntry, { kind: Kind }>
  /** A place in the header for buttons of the view's own. */
  headerActionsHost: HTMLElement | null
}

export interface PaneKind<Kind extends DetailPaneKind = DetailPaneKind> {
  /** Draws an entry, or gives nothing where it can't. */
  view: (props: PaneViewProps<Kind>) => ReactNode
  /** Draws the header's buttons for it. */
  actions?: (props: { entry: PaneViewProps<Kind>['entry']; isOpen: boolean }) => ReactNode
}

const kinds = new Map<DetailPaneKind, PaneKind>()

/** Binds a kind of entry to what draws it. */
export function registerDetailPaneKind<Kind extends DetailPaneKind>(kind: Kind, drawing: PaneKind<Kind>): void {
  kinds.set(kind, drawing as unknown as PaneKind)
}

export const lookupDetailPaneKind = (kind: DetailPaneKind): PaneKind | undefined => kinds.get(kind)
