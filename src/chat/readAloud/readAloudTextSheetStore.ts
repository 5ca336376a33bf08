import { create } from 'zustand'
import { useReadAloudStore } from './useReadAloudStore'

interface ReadAloudTextSheetState {
  open: boolean
  messageId: string
  text: string
  /** The element that gets the focus when the sheet is closed. */
  trigger: HTMLElement | null
}

const CLOSED: ReadAloudTextSheetState = { open: false, messageId: '', text: '', trigger: null }

/** State of the sheet with the full text. Its text stays the same, even if another message is read next. */
export const useReadAloudTextSheetStore = create<ReadAloudTextSheetState>()(() => CLOSED)

export function openReadAloudTextSheet(trigger: HTMLElement): void {
  const { fullText: text, messageId } = useReadAloudStore.getState()
  const shown = useReadAloudTextSheetStore.getState()
  if (!text || !messageId || (shown.open && shown.messageId === messageId && shown.text === text)) return
  // Focus the button, because some browsers don't do this on a tap. When the sheet is closed, it gives the focus back
  // to the element that had it before.
  trigger.focus({ preventScroll: true })
  useReadAloudTextSheetStore.setState({ open: true, messageId, text, trigger })
}

export const closeReadAloudTextSheet = (): void => useReadAloudTextSheetStore.setState({ open: false })

export const forgetReadAloudTextSheet = (): void => useReadAloudTextSheetStore.setState(CLOSED)
