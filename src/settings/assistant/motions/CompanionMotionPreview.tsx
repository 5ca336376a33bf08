import { useEffect, useRef, useState, type CSSProperties } from 'react'
import type { CompanionId } from '@/companion/companions'
import { motionPlan, riseMs, SETTLE_MS, type CompanionMotion } from '@/companion/stage/motions'
import { LeaningFigure, LyingFigure } from '@/companion/stage/PerchedFigure'
import { useCompanionVisibility } from '@/companion/useCompanionVisibility'
import { useDataSaving } from '@/companion/useDataSaving'
import type { MotionKey } from './motionList'
import '@/companion/stage/motions.css'
import '@/companion/stage/stage.css'

/** These motions have no animation of their own: they look like another motion of the chat. */
const SAME_AS: Partial<Record<MotionKey, CompanionMotion>> = { welcome: 'answer', add: 'celebrate' }

interface CompanionMotionPreviewProps {
  id: CompanionId
  /** Plays once. Change the component's `key` to play it again. */
  motion: MotionKey | undefined
}

/** Shows a companion at the edge of a text field, as in the chat. */
export function CompanionMotionPreview({ id, motion }: CompanionMotionPreviewProps) {
  const view = useRef<HTMLDivElement>(null)
  const { visible, reduced } = useCompanionVisibility(view)
  const isSaving = useDataSaving()
  const canMove = visible && !reduced && !isSaving
  const [hasBegun, setHasBegun] = useState(false)
  const [hasEnded, setHasEnded] = useState(false)

  const isPassage = motion === 'rise' || motion === 'settle'
  const act = motion && !isPassage && motion !== 'rest' ? (SAME_AS[motion] ?? (motion as CompanionMotion)) : undefined
  const lasts = motion === 'rise' ? riseMs(id) : motion === 'settle' ? SETTLE_MS : act && motionPlan(act).ms
  useEffect(() => {
    if (!motion || !canMove) return undefined
    // The first frame has to show the start position, otherwise there would be no transition.
    const frame = requestAnimationFrame(() => setHasBegun(true))
    const timer = lasts === undefined ? undefined : setTimeout(() => setHasEnded(true), lasts)
    return () => {
      cancelAnimationFrame(frame)
      clearTimeout(timer)
    }
  }, [motion, canMove, lasts])

  const isThere = hasBegun || !canMove
  const isUp = motion === 'rise' ? isThere : motion === 'settle' ? !isThere : motion !== 'rest'
  const isMoving = canMove && !hasEnded
  return (
    <div ref={view} aria-hidden className="grid h-60 place-items-end justify-items-center overflow-hidden">
      <div className="relative mb-2 h-6 w-[126px] origin-bottom scale-[1.7] rounded-inner border border-input bg-field">
        <div
          data-companion={id}
          data-up={isUp || undefined}
          data-still={!canMove || undefined}
          data-motion={isMoving ? (act ?? (motion === 'rise' ? 'rise' : undefined)) : undefined}
          style={{ '--motion-ms': `${(act && motionPlan(act).ms) ?? 4_000}ms` } as CSSProperties}
          className="companion-stage"
        >
          <div className="companion-window">
            <LyingFigure id={id} />
            <div className="companion-riser">
              <LeaningFigure id={id} pose={act && !hasEnded ? motionPlan(act).pose : 'lean'} />
            </div>
          </div>
        </div>
      </div>
    </div>
  )
}
