import { GraphStarfield } from '@/graph/backdrop/GraphStarfield'

/** The stars, and the light that the orb throws into the night. */
export const CallBackdrop = () => (
  <div aria-hidden className="absolute inset-0 overflow-hidden">
    <GraphStarfield />
    <i className="call-glow" />
    <i className="call-halo" />
  </div>
)
