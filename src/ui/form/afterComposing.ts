import type { KeyboardEvent, KeyboardEventHandler } from 'react'

/**
 * Whether a key belongs to the input method: Enter takes a candidate then and must send nothing.
 * Safari ends the composition before it reports that key, and tells only by the old key code.
 */
export const isComposing = ({ nativeEvent }: KeyboardEvent): boolean =>
  nativeEvent.isComposing || nativeEvent.keyCode === 229

/** Spares every handler of a field the question. */
export const afterComposing = <Field extends Element>(
  onKeyDown?: KeyboardEventHandler<Field>,
): KeyboardEventHandler<Field> => {
  return (event) => {
    if (!isComposing(event)) onKeyDown?.(event)
  }
}
