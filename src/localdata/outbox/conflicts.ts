import { create } from 'zustand'

interface ConflictStore {
  conflictCount: number
  /** Milliseconds since the epoch. */
  lastConflictAt: number | null
  notifyConflict: () => void
  reset: () => void
}

/** Counts changes that the server refused because another device had changed the record first. */
export const useOutboxConflictStore = create<ConflictStore>()((set) => ({
  conflictCount: 0,
  lastConflictAt: null,
  notifyConflict: () => set(({ conflictCount }) => ({ conflictCount: conflictCount + 1, lastConflictAt: Date.now() })),
  reset: () => set({ conflictCount: 0, lastConflictAt: null }),
}))
