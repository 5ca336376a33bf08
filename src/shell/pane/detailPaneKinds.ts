import type { ReactNode } from 'react'
import type { DetailPaneEntry, DetailPaneKind } from './paneEntry'

export interface PaneViewProps<Kind extends DetailPaneKind = DetailPaneKind> {
  entry: Extract<DetailPaneEntry, { kind: Kind }>
  /** An element in the header into which the view can render its own buttons. */
  headerActionsHost: HTMLElement | null
}

export interface PaneKind<Kind extends DetailPaneKind = DetailPaneKind> {
  /** Renders an entry, or returns nothing if it can't. */
  view: (props: PaneViewProps<Kind>) => ReactNode
  /** Renders the entry's buttons in the header. */
  actions?: (props: { entry: PaneViewProps<Kind>['entry']; isOpen: boolean }) => ReactNode
}

const kinds = new Map<DetailPaneKind, PaneKind>()

/** Registers the components for a kind of entry. */
export function registerDetailPaneKind<Kind extends DetailPaneKind>(kind: Kind, drawing: PaneKind<Kind>): void {
  kinds.set(kind, drawing as unknown as PaneKind)
}

export const lookupDetailPaneKind = (kind: DetailPaneKind): PaneKind | undefined => kinds.get(kind)
