import { useLayoutEffect, useRef, useState, type KeyboardEvent, type PointerEvent } from 'react'
import { cn } from '@/ui/cn'
import type { CountdownPhase } from '../countdownRules'
import { formatCountdownClock } from '../formatCountdownClock'
import { secondsAtAngle } from './durations'
import { EditableCentre, RunningCentre, type EditableLengths, type EditedDuration } from './RingCentre'
import { drawArc, RingDrawing } from './RingDrawing'
import { RingMotion } from './RingMotion'
import { keyStep } from './useWheelSteps'

interface FocusCountdownRingProps extends Partial<EditableLengths> {
  /** For a stopwatch, the seconds counted so far. */
  remainingSeconds: number
  totalSeconds: number
  status: CountdownPhase
  isRestMode?: boolean
  /** Whether the duration can be changed before the start. */
  editable?: boolean
  isStopwatch?: boolean
  showPomodoroInfo?: boolean
  pomodoroCount?: number
  pomodoroIndex?: number
  /** The ring's width as a CSS length, in place of the default. */
  size?: string
  runningLabel?: string
  /** If given, the user can set the time by turning the ring. */
  onSeek?: (seconds: number) => void
  editHint?: string
}

/** A press turns the ring if its distance from the centre is at least this share of the radius. */
const BAND = 0.75

/** A timer shown as a ring. It keeps no time itself: it shows its props and reports the user's changes. */
export function FocusCountdownRing(props: FocusCountdownRingProps) {
  const { remainingSeconds, totalSeconds, status, restSeconds = 300, maxMinutes = 180, runningLabel = '专注中' } = props
  const { isRestMode = false, isStopwatch = false, showPomodoroInfo = false, pomodoroIndex = 1 } = props
  const { pomodoroCount = 0, onTimeChange, onRestTimeChange, onSeek, editHint } = props
  const canEdit = !!props.editable && status === 'idle' && !!onTimeChange
  const reference = Math.max(1, isRestMode ? restSeconds : totalSeconds)

  const [editedWith, setEdited] = useState<{ edited: EditedDuration | null; showPomodoroInfo: boolean }>()
  // Editing ends when the countdown starts or the mode changes, since each mode has its own durations.
  if (editedWith && !canEdit) setEdited(undefined)
  const edited = canEdit && editedWith?.showPomodoroInfo === showPomodoroInfo ? editedWith.edited : null

  const face = useRef<HTMLDivElement>(null)
  const arc = useRef<SVGCircleElement>(null)
  const end = useRef<SVGCircleElement>(null)
  const time = useRef<HTMLParagraphElement>(null)
  const motion = useRef<RingMotion>(null)
  useLayoutEffect(() => {
    motion.current ??= new RingMotion((seconds, fraction, isRefilling) => {
      drawArc({ arc: arc.current!, end: end.current! }, fraction)
      face.current!.toggleAttribute('data-refilling', isRefilling)
      const text = formatCountdownClock(seconds)
      if (time.current && time.current.textContent !== text) time.current.textContent = text
    })
    motion.current.show({ seconds: remainingSeconds, reference, status, isStopwatch })
  })
  // Stops the animation when the ring is removed. An ordinary effect would be cleaned up too late: the next frame would
  // fail, because its elements are gone.
  useLayoutEffect(() => () => motion.current?.stop(), [])

  const fromCentre = ({ clientX, clientY }: PointerEvent) => {
    const { left, top, width, height } = face.current!.getBoundingClientRect()
    return { x: clientX - left - width / 2, y: clientY - top - height / 2, radius: width / 2 }
  }
  const seekAt = (event: PointerEvent) => {
    const { x, y } = fromCentre(event)
    onSeek?.(secondsAtAngle(x, y, reference))
  }
  const turn = onSeek && {
    onPointerDown: (event: PointerEvent) => {
      const { x, y, radius } = fromCentre(event)
      // The numbers inside the ring handle their own presses.
      if (edited || Math.hypot(x, y) < radius * BAND) return
      face.current!.setPointerCapture(event.pointerId)
      seekAt(event)
    },
    onPointerMove: (event: PointerEvent) => {
      if (face.current!.hasPointerCapture(event.pointerId)) seekAt(event)
    },
  }
  // Screen readers ignore buttons inside a slider. So the ring is only a slider while it contains no buttons to edit
  // the duration.
  const slide = onSeek &&
    !canEdit && {
      role: 'slider',
      tabIndex: 0,
      'aria-valuemin': 1,
      'aria-valuemax': reference,
      'aria-valuenow': Math.round(remainingSeconds),
      'aria-valuetext': formatCountdownClock(remainingSeconds),
      onKeyDown: (event: KeyboardEvent) => {
        const step = keyStep(event.key)
        if (step === undefined) return
        event.preventDefault()
        onSeek(Math.min(reference, Math.max(1, remainingSeconds + step * 60)))
      },
    }

  const label = {
    idle: editHint ?? '准备中',
    running: runningLabel,
    paused: '已暂停',
    resting: '休息中',
    completed: '已完成',
  }
  const state = (
    <p
      className={cn(
        'max-w-[85cqw] text-sm text-balance wrap-anywhere break-keep',
        status === 'running' ? 'text-primary' : 'text-muted-foreground',
      )}
    >
      {label[status]}
    </p>
  )
  return (
    <div
      ref={face}
      role="timer"
      aria-label="倒计时圆环"
      {...turn}
      {...slide}
      onClick={() => setEdited(undefined)}
      style={{ width: props.size ?? 'min(80vw, 360px)' }}
      className={cn(
        '@container relative isolate grid aspect-square shrink-0 place-content-center justify-items-center text-center',
        onSeek && 'touch-none',
      )}
    >
      <RingDrawing arcRef={arc} endRef={end} isRunning={status === 'running'} isMuted={isRestMode} />
      {canEdit ? (
        <EditableCentre
          edited={edited}
          onEdit={(next) => setEdited({ edited: next, showPomodoroInfo })}
          hasRest={showPomodoroInfo}
          status={state}
          {...{ totalSeconds, restSeconds, maxMinutes, onTimeChange, onRestTimeChange }}
          subject={props.subject}
        />
      ) : (
        <RunningCentre timeRef={time} status={state} />
      )}
      {showPomodoroInfo && pomodoroCount > 0 && !edited && (
        <p className="mt-3 text-xs text-muted-foreground tabular-nums @max-2xs:mt-0">
          第 {pomodoroIndex}/{pomodoroCount} 个番茄
        </p>
      )}
    </div>
  )
}
