import type { ReactNode } from 'react'

/** Where a proposed todo is looked over before it is kept. */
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

/** Todos belong to a feature, so the sheet comes from there. */
export function registerTodoDraftSheet(drawSheet: DrawTodoDraftSheet): void {
  draw = drawSheet
}

export const drawTodoDraftSheet: DrawTodoDraftSheet = (props) => draw?.(props)
