import type { CompanionId } from '../companions'
import { FIGURES } from '../figures/figures'
import { Arm, FaceContext, Hand, Scarf } from '../figures/parts'
import { POSES, type Pose, type PoseName } from './poses'

const FOOT = { transformOrigin: '120px 196px' }
const NECK = { transformOrigin: '120px 146px' }
const ASLEEP = { eyes: 'closed' } as const

/** The companion asleep on the edge of the composer, with its head on its arms. */
export function LyingFigure({ id }: { id: CompanionId }) {
  const figure = FIGURES[id]
  return (
    <svg aria-hidden="true" viewBox="34 62 196 112" className="companion-lying">
      {/* The inner `svg` cuts off what would be below the edge. */}
      <svg width="240" height="169" viewBox="0 0 240 169">
        <g className="companion-breath">{figure.back}</g>
        <FaceContext value={ASLEEP}>
          <g transform="translate(-4 33) rotate(-10 120 146) translate(24 29.2) scale(.8)">{figure.head}</g>
        </FaceContext>
      </svg>
      <g fill="none" stroke={figure.limbs} strokeWidth="17" strokeLinecap="round">
        <path d="M152 164c-16 3-30 3-44 1" />
        <path d="M66 164c14 4 28 4 42 1" />
      </g>
      <circle cx="116" cy="164" r="7.5" fill={figure.hands ?? figure.limbs} />
    </svg>
  )
}

/** The companion leaning over the edge. What is below the edge is hidden, except for the hands on it. */
export function LeaningFigure({ id, pose: name }: { id: CompanionId; pose: PoseName }) {
  const figure = FIGURES[id]
  const pose: Pose = POSES[name]
  return (
    <svg aria-hidden="true" viewBox="20 8 204 188" className="companion-leaning">
      {/* The inner `svg` cuts off what is below the edge, also while the companion moves. */}
      <svg x="0" y="8" width="240" height="188" viewBox="0 8 240 188">
        <g className="companion-whole" style={FOOT}>
          {figure.tail}
          {figure.body}
          <Scarf />
        </g>
      </svg>
      <g className="companion-whole" style={FOOT}>
        <FaceContext value={pose}>
          <g className="companion-tilt" style={{ ...NECK, transform: `rotate(${pose.tilt ?? 0}deg)` }}>
            {figure.head}
          </g>
        </FaceContext>
        <g className="companion-left" style={{ transformOrigin: '86px 163px' }}>
          <Arm figure={figure} {...pose.left} />
        </g>
        <g className="companion-right" style={{ transformOrigin: '154px 163px' }}>
          <Arm figure={figure} {...pose.right} />
        </g>
        {pose.things}
        {pose.isHolding && <Hand figure={figure} at={pose.left.hand} />}
        {pose.isHolding && (
          <g className={pose.isWriting ? 'companion-pen' : undefined}>
            <Hand figure={figure} at={pose.right.hand} />
          </g>
        )}
      </g>
    </svg>
  )
}
