import type { ReactNode } from 'react'

/** The form in which the user edits a suggested todo before it is created. */
interface TodoDraftSheetProps {
  open: boolean
  onClose: () => void
  goals: readonly { id: string; title: string }[]
  selectedDate: string
  initialTitle: string
  onCreated: () => void
}

type DrawTodoDraftSheet = (props: TodoDraftSheetProps) => ReactNode

let draw: DrawTodoDraftSheet | undefined

/** Called by the bindings, because the chat can't import the todos. */
export function registerTodoDraftSheet(drawSheet: DrawTodoDraftSheet): void {
  draw = drawSheet
}

export const drawTodoDraftSheet: DrawTodoDraftSheet = (props) => draw?.(props)
