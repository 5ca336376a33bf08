import { create } from 'zustand'

interface ConflictStore {
  conflictCount: number
  /** Milliseconds since the epoch. */
  lastConflictAt: number | null
  notifyConflict: () => void
  /** Says how many changes wait for the user's decision, also since before the app's last start. */
  noteGivenUp: (count: number) => void
  reset: () => void
}

/** Changes that the server refused: somebody else had been there first, or it never took them. */
export const useOutboxConflictStore = create<ConflictStore>()((set) => ({
  conflictCount: 0,
  lastConflictAt: null,
  notifyConflict: () => set(({ conflictCount }) => ({ conflictCount: conflictCount + 1, lastConflictAt: Date.now() })),
  noteGivenUp: (count) =>
    set((state) => (count > state.conflictCount ? { conflictCount: count, lastConflictAt: Date.now() } : state)),
  reset: () => set({ conflictCount: 0, lastConflictAt: null }),
}))
