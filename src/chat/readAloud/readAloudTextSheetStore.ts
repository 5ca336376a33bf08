import { create } from 'zustand'
import { useReadAloudStore } from './useReadAloudStore'

interface ReadAloudTextSheetState {
  open: boolean
  messageId: string
  text: string
  /** Gets the focus back. */
  trigger: HTMLElement | null
}

const CLOSED: ReadAloudTextSheetState = { open: false, messageId: '', text: '', trigger: null }

/** The sheet keeps the text it was opened with, whatever is read next. */
export const useReadAloudTextSheetStore = create<ReadAloudTextSheetState>()(() => CLOSED)

export function openReadAloudTextSheet(trigger: HTMLElement): void {
  const { fullText: text, messageId } = useReadAloudStore.getState()
  const shown = useReadAloudTextSheetStore.getState()
  if (!text || !messageId || (shown.open && shown.messageId === messageId && shown.text === text)) return
  // Not every tap focuses a button, and the sheet gives the focus back to where it was.
  trigger.focus({ preventScroll: true })
  useReadAloudTextSheetStore.setState({ open: true, messageId, text, trigger })
}

export const closeReadAloudTextSheet = (): void => useReadAloudTextSheetStore.setState({ open: false })

export const forgetReadAloudTextSheet = (): void => useReadAloudTextSheetStore.setState(CLOSED)
