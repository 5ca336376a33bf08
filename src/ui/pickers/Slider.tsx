import { Slider as Primitive } from 'radix-ui'
import { NO_PANEL_SWIPE_ATTR } from '@/ui/page/swipePanels'
import { cn } from '../cn'

interface SliderProps {
  /** One value, or the two ends of a range. */
  value: number | readonly [number, number]
  onChange: (value: number[]) => void
  /** When it is let go. */
  onCommit?: (value: number[]) => void
  min?: number
  max?: number
  step?: number
  disabled?: boolean
  /** One for each thumb. */
  labels: readonly string[]
  /** What a screen reader says in place of the number. */
  describe?: (value: number) => string
  className?: string
}

/** A value on a line, or a range between two. It moves by finger, wheel-less mouse and keys. */
export function Slider({ value, onChange, onCommit, labels, describe, className, ...range }: SliderProps) {
  const values = typeof value === 'number' ? [value] : [...value]
  return (
    <Primitive.Root
      {...range}
      {...{ [NO_PANEL_SWIPE_ATTR]: '' }}
      value={values}
      onValueChange={onChange}
      onValueCommit={onCommit}
      className={cn('relative flex h-touch w-full touch-none items-center select-none', className)}
    >
      <Primitive.Track className="relative h-1 grow overflow-hidden rounded-full bg-fill-hover">
        <Primitive.Range className="absolute h-full bg-primary" />
      </Primitive.Track>
      {values.map((each, at) => (
        <Primitive.Thumb
          key={at}
          aria-label={labels[at]}
          aria-valuetext={describe?.(each)}
          className="block size-5 rounded-full border border-border bg-white shadow-[0_0_0_.5px_rgb(0_0_0/.3),0_1px_3px_rgb(0_0_0/.4)]"
        />
      ))}
    </Primitive.Root>
  )
}
