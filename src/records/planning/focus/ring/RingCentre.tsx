/*
 * Renders what stands inside the ring: a bare paragraph while the duration is fixed, or minutes
 * and seconds that open for editing when pressed. It stores neither the lengths nor the choice of
 * number: both come in as props. A changed number is merged into its whole length, passed to the
 * parent's callback, and shown once the parent hands the new length back. On desktop web the
 * pressed number becomes a text field; elsewhere it stays a button and a ruler appears below.
 */
import { useRef, useState, type ReactNode, type Ref } from 'react'
import { isDesktopWeb } from '@/core/platform/platform'
import { twoDigits } from '@/core/text/twoDigits'
import { cn } from '@/ui/cn'
import { TOUCH_AREA } from '@/ui/form/touchArea'
import { DurationInlineInput } from './DurationInlineInput'
import { DurationRuler } from './DurationRuler'
import { REST_MAX_MINUTES, MAX_SECONDS, unitOf, withUnit, type DurationUnit } from './durations'
import { keyStep, useWheelSteps } from './useWheelSteps'

/** The digits scale with the ring, which is smaller on a phone in landscape. */
const DIGITS = 'text-[min(4rem,20.5cqw)] leading-[1.125] tracking-[-.02em] tabular-nums'

/** The ring's content while the duration can't be edited. `FocusCountdownRing` writes the time into `timeRef`. */
export const RunningCentre = ({ timeRef, status }: { timeRef: Ref<HTMLParagraphElement>; status: ReactNode }) => (
  <>
    <p ref={timeRef} className={DIGITS} />
    {status}
  </>
)

export interface EditedDuration {
  unit: DurationUnit
  isRest: boolean
}

/**
 * Lengths are in seconds, but `maxMinutes` is in minutes and limits only the focus length; the
 * rest has its own limit. Without `onRestTimeChange`, the rest can't be chosen for editing.
 */
export interface EditableLengths {
  totalSeconds: number
  restSeconds: number
  maxMinutes: number
  onTimeChange: (seconds: number) => void
  onRestTimeChange?: (seconds: number) => void
  /** What the time is for, used in labels. The default is 专注. */
  subject?: string
}

interface EditableCentreProps extends EditableLengths {
  edited: EditedDuration | null
  onEdit: (edited: EditedDuration | null) => void
  hasRest: boolean
  status: ReactNode
}

/** The ring's content before the start: minutes and seconds, which can be edited in place. */
export function EditableCentre(props: EditableCentreProps) {
  const { edited, onEdit, hasRest, status, maxMinutes, totalSeconds, restSeconds, subject = '专注' } = props
  // With nothing being edited this is false, so the numbers show the focus length again after a
  // rest was edited.
  const isRest = !!edited?.isRest
  const length = isRest ? restSeconds : totalSeconds
  const change = isRest ? props.onRestTimeChange : props.onTimeChange
  // Limits one number, not the whole length: with 180 as `maxMinutes`, 180:59 is still possible.
  const maxOf = (unit: DurationUnit) => (unit === 'seconds' ? MAX_SECONDS : isRest ? REST_MAX_MINUTES : maxMinutes)
  // Held as state, so the way of editing stays the same while the centre is mounted.
  const [isTyped] = useState(isDesktopWeb)

  const number = (unit: DurationUnit) => {
    const value = unitOf(length, unit)
    // The other unit is kept and nothing is carried over: at 25:59, a step up in the seconds stays
    // at 25:59 instead of becoming 26:00.
    const set = (next: number) => change?.(withUnit(length, unit, next, maxOf(unit)))
    // The field takes its text and its Escape value from the first render. The key therefore
    // mounts a new one when editing moves between focus and rest.
    if (isTyped && edited?.unit === unit)
      return (
        <DurationInlineInput
          key={String(isRest)}
          value={value}
          max={maxOf(unit)}
          onChange={set}
          onCommit={() => onEdit(null)}
        />
      )
    return (
      <LengthNumber
        value={value}
        label={`${isRest ? '休息' : subject}${unit === 'minutes' ? '分钟' : '秒数'}`}
        isEdited={edited?.unit === unit}
        onEdit={() => onEdit({ unit, isRest })}
        onTurn={(step) => set(value + step)}
      />
    )
  }
  return (
    <>
      {hasRest && (
        <div className="absolute inset-x-0 top-[20%] flex items-center justify-center gap-2 text-xs text-muted-foreground @max-2xs:top-[17%]">
          <LengthChip isChosen={!isRest} onClick={() => onEdit({ unit: 'minutes', isRest: false })}>
            专注
          </LengthChip>
          →
          <LengthChip
            isChosen={isRest}
            onClick={() => props.onRestTimeChange && onEdit({ unit: 'minutes', isRest: true })}
          >
            休息
          </LengthChip>
        </div>
      )}
      <div className={cn(DIGITS, 'flex items-center')}>
        {number('minutes')}:{number('seconds')}
      </div>
      {edited ? <p className="text-sm text-muted-foreground">{isRest ? '休息' : subject}时长</p> : status}
      {edited && !isTyped && (
        <div className="absolute inset-x-0 top-[66%] flex justify-center">
          <DurationRuler
            key={`${edited.unit}${isRest}`}
            label={edited.unit === 'minutes' ? '分钟' : '秒'}
            value={unitOf(length, edited.unit)}
            max={maxOf(edited.unit)}
            onChange={(next) => change?.(withUnit(length, edited.unit, next, maxOf(edited.unit)))}
          />
        </div>
      )}
    </>
  )
}

/**
 * `value` is the minutes or the seconds alone. `onTurn` gets a signed step, not a new value: 1 or
 * -1 from the wheel and arrows, 5 or -5 from the page keys.
 */
interface LengthNumberProps {
  value: number
  label: string
  isEdited: boolean
  onEdit: () => void
  onTurn: (step: number) => void
}

/** A press starts editing the number. Mouse wheel and arrow keys change it directly. */
function LengthNumber({ value, label, isEdited, onEdit, onTurn }: LengthNumberProps) {
  const button = useRef<HTMLButtonElement>(null)
  useWheelSteps(button, onTurn)
  return (
    <button
      ref={button}
      type="button"
      aria-label={`${label} ${value}`}
      onClick={(event) => {
        // The ring ends editing on any click that reaches it, which would undo the `onEdit` below
        // in the same event.
        event.stopPropagation()
        onEdit()
      }}
      onKeyDown={(event) => {
        const step = keyStep(event.key)
        // Other keys keep their normal effect, so Enter and Space still press the button.
        if (step === undefined) return
        event.preventDefault()
        onTurn(step)
      }}
      className={cn('rounded-inner hover:bg-fill', isEdited && 'text-primary')}
    >
      {twoDigits(value)}
    </button>
  )
}

function LengthChip(props: { isChosen: boolean; onClick: () => void; children: string }) {
  return (
    <button
      type="button"
      aria-pressed={props.isChosen}
      onClick={(event) => {
        // As with the numbers, the click must not reach the ring, or the chosen length would be
        // closed again at once.
        event.stopPropagation()
        props.onClick()
      }}
      className={cn(
        TOUCH_AREA,
        'h-6.5 rounded-full px-2.5',
        props.isChosen ? 'bg-primary-soft text-foreground' : 'bg-fill',
      )}
    >
      {props.children}
    </button>
  )
}
