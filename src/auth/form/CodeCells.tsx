import { useRef, useState, type KeyboardEvent } from 'react'
import { enterCode } from './enterCode'

interface CodeCellsProps {
  cells: readonly string[]
  onChange: (cells: readonly string[]) => void
  /** Backspace in an empty cell also deletes the digit before it. */
  erasesBackwards?: boolean
}

/**
 * The input for the code from a text message, with one cell for each digit. Phones suggest the whole code in the first
 * cell.
 */
export function CodeCells({ cells, onChange, erasesBackwards = false }: CodeCellsProps) {
  const row = useRef<HTMLDivElement>(null)
  /** Text that an input method is still composing. */
  const [composed, setComposed] = useState<{ index: number; text: string }>()
  const focusCell = (index: number) => row.current?.querySelectorAll('input')[index]?.focus()

  const change = (index: number, value: string) => {
    setComposed(undefined)
    const entered = enterCode(cells, index, value)
    if (!entered) return
    onChange(entered.cells)
    if (entered.focus !== index) focusCell(entered.focus)
  }
  const stepBack = (event: KeyboardEvent, index: number) => {
    // While an input method is composing, backspace edits its text and not the cells.
    if (event.key !== 'Backspace' || event.nativeEvent.isComposing || cells[index] || index === 0) return
    event.preventDefault() // Otherwise the newly focused cell would be edited.
    if (erasesBackwards) onChange(cells.map((cell, position) => (position === index - 1 ? '' : cell)))
    focusCell(index - 1)
  }

  return (
    <div ref={row} role="group" aria-label="验证码" className="grid grid-cols-6 gap-2">
      {cells.map((cell, index) => (
        <input
          // oxlint-disable-next-line react/no-array-index-key -- cells never change their order
          key={index}
          value={composed?.index === index ? composed.text : cell}
          onChange={({ target, nativeEvent }) => {
            if ((nativeEvent as InputEvent).isComposing) setComposed({ index, text: target.value })
            else change(index, target.value)
          }}
          // Typing the digit that is already there doesn't fire `onChange`, but the focus has to move on.
          onInput={({ currentTarget, nativeEvent }) => {
            const { data, isComposing } = nativeEvent as InputEvent
            if (data === cell && currentTarget.value === cell && !isComposing) change(index, cell)
          }}
          onCompositionEnd={({ currentTarget }) => change(index, currentTarget.value)}
          onKeyDown={(event) => stepBack(event, index)}
          onFocus={(event) => event.target.select()}
          inputMode="numeric"
          autoComplete={index === 0 ? 'one-time-code' : 'off'}
          aria-label={`第 ${index + 1} 位`}
          className="h-12 w-full min-w-0 rounded-control border border-input bg-field text-center text-xl font-semibold tabular-nums outline-none focus:border-ring focus:ring-1 focus:ring-ring"
        />
      ))}
    </div>
  )
}
