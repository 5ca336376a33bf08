import { Delete } from 'lucide-react'
import { useEffect, useRef, type KeyboardEvent, type TouchEvent } from 'react'
import { cn } from '@/ui/cn'

export const PIN_LENGTH = 6

interface PinKeypadProps {
  value: string
  onChange: (value: string) => void
  disabled?: boolean
  /** Whether the keypad gets the focus at once, so that the user can type the PIN on a keyboard. */
  takesFocus?: boolean
}

const DIGITS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '0']

const KEY = 'h-14 rounded-card text-2xl leading-none tabular-nums aria-disabled:opacity-50 '

/**
 * Six dots above ten digits. The size is fixed in px, like that of the pattern, because a larger font would push the
 * keys off a phone's screen. Pressed keys aren't highlighted: only the dots show that a digit was entered.
 */
export function PinKeypad({ value, onChange, disabled = false, takesFocus = false }: PinKeypadProps) {
  const box = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (takesFocus) box.current!.focus({ preventScroll: true })
  }, [takesFocus])

  const add = (digit: string) => {
    if (!disabled && value.length < PIN_LENGTH) onChange(value + digit)
  }
  const removeLast = () => {
    if (!disabled) onChange(value.slice(0, -1))
  }
  const handleKey = (event: KeyboardEvent) => {
    if (event.ctrlKey || event.metaKey || event.altKey) return
    if (/^\d$/.test(event.key)) add(event.key)
    else if (event.key === 'Backspace') removeLast()
  }
  /**
   * When two fingers tap quickly, their touches overlap, and the browser fires no click events. So `touchend` is used.
   */
  const pressed = (press: () => void) => ({
    onClick: press,
    onTouchEnd: (event: TouchEvent) => {
      // If the finger was scrolling the page, the event can't be cancelled and isn't a press.
      if (!event.cancelable) return
      event.preventDefault()
      press()
    },
  })
  return (
    <div
      ref={box}
      data-secret=""
      role="group"
      aria-label="数字键盘"
      tabIndex={-1}
      onKeyDown={handleKey}
      className="grid w-[280px] justify-items-center gap-5 outline-none"
    >
      <div role="img" aria-label={`已输入 ${value.length} 位`} className="flex h-3 gap-4">
        {Array.from({ length: PIN_LENGTH }, (_, index) => (
          <span
            key={index}
            className={cn('size-3 rounded-full', index < value.length ? 'bg-primary' : 'border-[1.5px] border-input')}
          />
        ))}
      </div>
      {/* The keys have `aria-disabled` instead of `disabled`, because a disabled button loses the focus. After a wrong
          PIN, the user could then no longer type on a keyboard. */}
      <div className="grid grid-cols-[repeat(3,88px)] gap-[8px]">
        {DIGITS.map((digit) => (
          <button
            key={digit}
            type="button"
            aria-label={`数字 ${digit}`}
            aria-disabled={disabled}
            {...pressed(() => add(digit))}
            className={cn(KEY, 'bg-fill hover:bg-fill-hover', digit === '0' && 'col-start-2')}
          >
            {digit}
          </button>
        ))}
        <button
          type="button"
          aria-label="删除"
          aria-disabled={disabled}
          {...pressed(removeLast)}
          className={cn(KEY, 'grid place-items-center text-muted-foreground')}
        >
          <Delete className="size-5" />
        </button>
      </div>
    </div>
  )
}
