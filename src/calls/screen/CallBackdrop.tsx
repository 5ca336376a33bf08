import { GraphStarfield } from '@/graph/backdrop/GraphStarfield'

/** The stars behind the call, and the glow around the orb. */
export const CallBackdrop = () => (
  <div aria-hidden className="absolute inset-0 overflow-hidden">
    <GraphStarfield />
    <i className="call-glow" />
    <i className="call-halo" />
  </div>
)
