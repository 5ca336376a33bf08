import { createStore, type StoreApi } from 'zustand/vanilla'

interface ComposerText {
  text: string
  /** Grows when the field is to have the focus. */
  focusSignal: number
  setText: (change: string | ((text: string) => string)) => void
  focus: () => void
}

export type ComposerTextStore = StoreApi<ComposerText>

/** The words in one composer. The list beside it fills the field through this, and is not drawn with every letter. */
export const createComposerText = (text = ''): ComposerTextStore =>
  createStore<ComposerText>()((set) => ({
    text,
    focusSignal: 0,
    setText: (change) => set((now) => ({ text: typeof change === 'function' ? change(now.text) : change })),
    focus: () => set(({ focusSignal }) => ({ focusSignal: focusSignal + 1 })),
  }))
