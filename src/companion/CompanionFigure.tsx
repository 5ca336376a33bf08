import type { ComponentType } from 'react'
import type { CompanionId } from './companions'
import { Capybara } from './figures/Capybara'
import { Cat } from './figures/Cat'
import { Dinosaur } from './figures/Dinosaur'
import { Duck } from './figures/Duck'
import { Lanxi } from './figures/Lanxi'
import { Panda } from './figures/Panda'
import { Whale } from './figures/Whale'
import './companion.css'

const FIGURES: Record<CompanionId, ComponentType> = {
  lanxi: Lanxi,
  panda: Panda,
  capybara: Capybara,
  dinosaur: Dinosaur,
  cat: Cat,
  duck: Duck,
  whale: Whale,
}

interface CompanionFigureProps {
  id: CompanionId
  /** A lifted hand; without it the figure sits still. */
  pose?: 'welcome'
  /** The hand waves. */
  isMoving?: boolean
  /** Of the 240 x 240 sheet that all figures are drawn on. */
  viewBox?: string
  className?: string
}

export function CompanionFigure({ id, pose, isMoving, viewBox = '0 0 240 240', className }: CompanionFigureProps) {
  const Figure = FIGURES[id]
  return (
    <svg
      aria-hidden="true"
      data-companion={id}
      data-pose={pose}
      data-moving={isMoving || undefined}
      viewBox={viewBox}
      className={className}
    >
      <Figure />
    </svg>
  )
}
