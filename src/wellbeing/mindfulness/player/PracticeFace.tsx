import type { ReactNode } from 'react'

/** Of the rings. On a low screen it leaves room for what stands above and below. */
export const RING_SIZE = 'min(76vw, 340px, 55dvh)'

/** A ring with what belongs to it below; beside it on a phone that lies on its side. */
export const PracticeFace = ({ ring, children }: { ring: ReactNode; children: ReactNode }) => (
  <div className="flex flex-col items-center [@media(orientation:landscape)_and_(max-height:600px)]:flex-row [@media(orientation:landscape)_and_(max-height:600px)]:gap-10">
    {ring}
    <div className="flex flex-col items-center">{children}</div>
  </div>
)
