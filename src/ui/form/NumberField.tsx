import type { ComponentProps } from 'react'
import { isInvalidNumber, plainDigits } from '@/core/text/readNumber'
import { cleanWhileTyping } from './cleanWhileTyping'
import { Input } from './Input'

interface NumberFieldProps extends Omit<ComponentProps<'input'>, 'type' | 'inputMode' | 'value' | 'onChange'> {
  /** The text as typed. `readNumber` turns it into a number. */
  value: string
  onChange: (text: string) => void
  /** Accepts digits only. */
  isDigits?: boolean
  /** Without border and background, for a number inside a larger element. */
  isBare?: boolean
}

/**
 * A text field for numbers. The form keeps the text, not the number. Otherwise, when the user types "7.05", the field
 * would turn "7.0" into "7". It isn't `type="number"`, because the mouse wheel would change its value while the page is
 * scrolled.
 */
export function NumberField({ value, onChange, isDigits, isBare, ...rest }: NumberFieldProps) {
  const Element = isBare ? 'input' : Input
  return (
    <Element
      type="text"
      inputMode="decimal"
      autoComplete="off"
      aria-invalid={isInvalidNumber(value)}
      value={value}
      onChange={isDigits ? cleanWhileTyping(onlyDigits, onChange) : ({ target }) => onChange(target.value)}
      {...rest}
    />
  )
}

const onlyDigits = (text: string): string => plainDigits(text).replace(/\D/g, '')
