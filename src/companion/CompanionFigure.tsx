import type { CompanionId } from './companions'
import { FIGURES } from './figures/figures'
import { Arm, Scarf } from './figures/parts'
import './companion.css'

interface CompanionFigureProps {
  id: CompanionId
  /** `welcome` lifts a hand. Without a pose the figure sits still. */
  pose?: 'welcome'
  /** Whether the lifted hand waves. */
  isMoving?: boolean
  /** The visible part of the 240 x 240 area in which all figures are drawn. */
  viewBox?: string
  className?: string
}

/** The whole companion, sitting. */
export function CompanionFigure({ id, pose, isMoving, viewBox = '0 0 240 240', className }: CompanionFigureProps) {
  const figure = FIGURES[id]
  return (
    <svg
      aria-hidden="true"
      data-companion={id}
      data-pose={pose}
      data-moving={isMoving || undefined}
      viewBox={viewBox}
      className={className}
    >
      {figure.tail}
      {figure.body}
      <Arm figure={figure} d="M86 162c-8 6-13 15-14 26" hand={[71, 190]} />
      <g className="companion-arm" style={{ transformOrigin: '155px 162px' }}>
        <Arm figure={figure} d="M155 162c8 6 14 16 15 29" hand={[171, 192]} />
      </g>
      <Scarf />
      {figure.head}
    </svg>
  )
}
