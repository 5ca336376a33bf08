import { createStore, type StoreApi } from 'zustand/vanilla'

interface ComposerText {
  text: string
  /** Increased to request the focus for the text field. */
  focusSignal: number
  setText: (change: string | ((text: string) => string)) => void
  focus: () => void
}

export type ComposerTextStore = StoreApi<ComposerText>

/**
 * The text of one composer. Because it is a store, the list of messages can change it without rendering at each
 * keystroke.
 */
export const createComposerText = (text = ''): ComposerTextStore =>
  createStore<ComposerText>()((set) => ({
    text,
    focusSignal: 0,
    setText: (change) => set((now) => ({ text: typeof change === 'function' ? change(now.text) : change })),
    focus: () => set(({ focusSignal }) => ({ focusSignal: focusSignal + 1 })),
  }))
