import type { GraphEdge } from '@/services/GraphApi'
import type { LayoutNode } from './forces'
import type { StarTypeColors } from './starPaints'

/** A way through the graph that stands out from the rest. */
export interface PathHighlight {
  nodeIds: ReadonlySet<string>
  edgeIds: ReadonlySet<string>
}

/** All that the painters of one frame look at, in units of the graph. */
export interface GraphPicture {
  brush: CanvasRenderingContext2D
  stars: readonly LayoutNode[]
  byId: ReadonlyMap<string, LayoutNode>
  edges: readonly GraphEdge[]
  colors: StarTypeColors
  /** In seconds. */
  time: number
  radiusScale: number
  /** With many stars the costly layers are left out. */
  isDetailed: boolean
  /** On a full map only these have their names, and no light flows. Zoomed in, all have them again. */
  namedIds?: ReadonlySet<string>
  /** The stars that pass the filter and lie in the window. */
  visibleIds: ReadonlySet<string>
  /** The star in the middle, when the others stand back. */
  centreId?: string
  relatedIds?: ReadonlySet<string>
  path?: PathHighlight
  selectedId?: string | null
  searchedIds?: ReadonlySet<string>
  hoveredId?: string
}
