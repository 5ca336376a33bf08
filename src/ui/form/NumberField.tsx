import type { ComponentProps } from 'react'
import { isNoNumber, plainDigits } from '@/core/text/readNumber'
import { Input } from './Input'
import { typedText } from './typedText'

interface NumberFieldProps extends Omit<ComponentProps<'input'>, 'type' | 'inputMode' | 'value' | 'onChange'> {
  /** As it was typed. `readNumber` says which number it is. */
  value: string
  onChange: (text: string) => void
  /** Takes nothing but digits. */
  isDigits?: boolean
  /** Without a frame of its own, for a figure inside something larger. */
  isBare?: boolean
}

/**
 * A number that is typed. The form keeps the text: "7.0" on the way to 7.05, read and written back, is "7". A
 * browser's own number field changes its value by the wheel while the page is scrolled.
 */
export function NumberField({ value, onChange, isDigits, isBare, ...rest }: NumberFieldProps) {
  const Element = isBare ? 'input' : Input
  return (
    <Element
      type="text"
      inputMode="decimal"
      autoComplete="off"
      aria-invalid={isNoNumber(value)}
      value={value}
      onChange={isDigits ? typedText(onlyDigits, onChange) : ({ target }) => onChange(target.value)}
      {...rest}
    />
  )
}

const onlyDigits = (text: string): string => plainDigits(text).replace(/\D/g, '')
