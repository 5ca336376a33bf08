import type { GraphEdge } from '@/services/GraphApi'
import type { LayoutNode } from './forces'
import type { StarTypeColors } from './starPaints'

/** A path through the graph that is highlighted. */
export interface PathHighlight {
  nodeIds: ReadonlySet<string>
  edgeIds: ReadonlySet<string>
}

/** Everything that is needed to draw one frame, in the coordinates of the graph. */
export interface GraphPicture {
  brush: CanvasRenderingContext2D
  stars: readonly LayoutNode[]
  byId: ReadonlyMap<string, LayoutNode>
  edges: readonly GraphEdge[]
  colors: StarTypeColors
  /** In seconds. Always 0 with reduced motion. */
  time: number
  radiusScale: number
  /** False if there are many stars. Then the expensive effects are left out. */
  isDetailed: boolean
  /**
   * If too many stars are visible at once, only the stars in this set show their names, and the relations aren't
   * animated. Otherwise undefined.
   */
  namedIds?: ReadonlySet<string>
  /** Stars that match the filter and are in the visible area. */
  visibleIds: ReadonlySet<string>
  /** The star in the centre. Stars that aren't related to it are dimmed. */
  centreId?: string
  relatedIds?: ReadonlySet<string>
  path?: PathHighlight
  selectedId?: string | null
  searchedIds?: ReadonlySet<string>
  hoveredId?: string
}
