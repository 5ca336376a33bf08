/*
 * Draws the state of a breathing run as a disk, an arc and a text in the centre. While idle, the
 * centre is an editor that passes a new duration to `onLengthChange`. While running it counts down
 * the current phase, and otherwise it shows the remaining time of the whole exercise.
 */
import { useState } from 'react'
import { formatMediaClock } from '@/media/video/videoTexts'
import { EditableCentre, type EditedDuration } from '@/records/planning/focus/ring/RingCentre'
import { cn } from '@/ui/cn'
import { prefersReducedMotion } from '@/ui/layout/reducedMotion'
import type { BreathingPattern } from '../MindfulnessApi'
import type { BreathingState } from '../run/breathingCourse'
import type { RunStatus } from '../run/PracticeRun'
import { RING_SIZE } from './PracticeFace'

const RADIUS = 98
/**
 * In units of the 200 by 200 view box, about 615.8. With the stroke of 2, the circle reaches 99
 * from the centre and so stays inside the box.
 */
const CIRCUMFERENCE = 2 * Math.PI * RADIUS
const PHASE_LABELS = { inhale: '吸气', holdIn: '屏息', exhale: '呼气', holdOut: '屏息' }
const MAX_MINUTES = 60

interface BreathingRingProps {
  state: BreathingState
  status: RunStatus
  pattern: BreathingPattern
  onLengthChange: (seconds: number) => void
}

/**
 * A disk that moves with the breath, inside a ring that shows the remaining time. Before the start, the user can change
 * the duration here.
 */
export function BreathingRing({ state, status, pattern, onLengthChange }: BreathingRingProps) {
  const [edited, setEdited] = useState<EditedDuration | null>(null)
  // Drops an edit as soon as the exercise leaves idle, so that the editor doesn't reopen with it
  // after a stop. Setting state during rendering is allowed here only because the check for
  // `edited` ends the repetition.
  if (edited && status !== 'idle') setEdited(null)
  const hint = <p className="text-xs text-muted-foreground">调整时长 · 准备好后点开始</p>
  return (
    <div
      role="timer"
      aria-label="呼吸练习"
      onClick={() => setEdited(null)}
      style={{ width: RING_SIZE }}
      className="@container relative isolate grid aspect-square shrink-0 place-content-center justify-items-center text-center"
    >
      <BreathingDisk state={state} status={status} pattern={pattern} />
      <RemainingArc share={status === 'idle' ? 0 : state.remaining / state.length} />
      {status === 'idle' ? (
        <EditableCentre
          edited={edited}
          onEdit={setEdited}
          hasRest={false}
          status={hint}
          subject="呼吸"
          totalSeconds={state.length}
          restSeconds={0}
          maxMinutes={MAX_MINUTES}
          onTimeChange={onLengthChange}
        />
      ) : (
        <>
          <p className="text-xl font-semibold">{PHASE_LABELS[state.phase]}</p>
          <p className="text-[min(4rem,20.5cqw)] leading-[1.125] tracking-[-.02em] tabular-nums">
            {status === 'running' ? Math.max(0, Math.ceil(state.phaseLeft)) : formatMediaClock(state.remaining)}
          </p>
          <p className="text-sm text-muted-foreground">秒</p>
        </>
      )}
    </div>
  )
}

/**
 * The scale of the disk after breathing out and before the start. It is above 0, so the disk stays
 * visible.
 */
const EMPTY = 0.3

/** The disk grows while the user breathes in, and shrinks while the user breathes out. */
function BreathingDisk({ state, status, pattern }: Omit<BreathingRingProps, 'onLengthChange'>) {
  // Read once when the disk mounts. With reduced motion the disk gets no transform and stays at
  // full size; the phase text still guides the user.
  const [isStill] = useState(prefersReducedMotion)
  const { phase } = state
  // A hold keeps the size that the breath before it reached. The idle check matters because a
  // fresh state can already be in `inhale`: the disk must stay small until the start, so that the
  // first breath makes it grow.
  const isFull = status !== 'idle' && (phase === 'inhale' || phase === 'holdIn')
  const isBreath = phase === 'inhale' || phase === 'exhale'
  // A breath's transition lasts as long as its phase: with 4-0-6-0 the disk grows for 4 seconds
  // and shrinks for 6. The 0.4 seconds apply, for example, when a stop while inhaling returns the
  // disk to `EMPTY`.
  const seconds = status !== 'running' ? 0.4 : isBreath ? pattern[phase] : 0.2
  return (
    <span
      aria-hidden
      data-breath={phase}
      style={isStill ? undefined : { transform: `scale(${isFull ? 1 : EMPTY})`, transitionDuration: `${seconds}s` }}
      className={cn(
        'pointer-events-none absolute inset-[8%] -z-1 rounded-full bg-primary-soft shadow-[inset_0_0_0_1px_var(--primary-line)]',
        'after:absolute after:inset-[16%] after:rounded-full after:bg-primary-soft',
        !isStill && 'transition-transform ease-in-out',
      )}
    />
  )
}

/**
 * The arc is a single dash that starts at the top. A share of 0.5 gives a dash of about 308, and
 * the gap of a full circumference keeps a second dash from appearing. At 0 the circle is left out,
 * since its round caps could still show as a dot.
 */
const RemainingArc = ({ share }: { share: number }) => (
  <svg
    viewBox="0 0 200 200"
    aria-hidden
    className="pointer-events-none absolute inset-0 -z-1 size-full overflow-visible fill-none"
    strokeWidth="2"
  >
    <circle cx="100" cy="100" r={RADIUS} className="stroke-fill-hover" />
    {share > 0 && (
      <circle
        cx="100"
        cy="100"
        r={RADIUS}
        transform="rotate(-90 100 100)"
        strokeLinecap="round"
        strokeDasharray={`${CIRCUMFERENCE * share} ${CIRCUMFERENCE}`}
        className="stroke-primary in-data-[theme=light]:stroke-[#8b5cf6]"
      />
    )}
  </svg>
)
