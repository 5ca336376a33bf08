import type { KeyboardEvent, KeyboardEventHandler } from 'react'

/**
 * Whether the input method (IME) handles this key: Enter then accepts a suggested word and must not send anything.
 * Safari ends the composition before it reports that key, which can only be recognised by the old key code 229.
 */
export const isComposing = ({ nativeEvent }: KeyboardEvent): boolean =>
  nativeEvent.isComposing || nativeEvent.keyCode === 229

/** Wraps a handler so that it isn't called for keys that the input method handles. */
export const unlessComposing = <Field extends Element>(
  onKeyDown?: KeyboardEventHandler<Field>,
): KeyboardEventHandler<Field> => {
  return (event) => {
    if (!isComposing(event)) onKeyDown?.(event)
  }
}
