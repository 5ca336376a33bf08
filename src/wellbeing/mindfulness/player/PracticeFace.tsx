import type { ReactNode } from 'react'

/** The diameter of the ring. It is smaller on short screens, to leave room for the content above and below. */
export const RING_SIZE = 'min(76vw, 340px, 55dvh)'

/** The ring with its texts and buttons below it, or beside it on a phone in landscape mode. */
export const PracticeFace = ({ ring, children }: { ring: ReactNode; children: ReactNode }) => (
  <div className="flex flex-col items-center [@media(orientation:landscape)_and_(max-height:600px)]:flex-row [@media(orientation:landscape)_and_(max-height:600px)]:gap-10">
    {ring}
    <div className="flex flex-col items-center">{children}</div>
  </div>
)
