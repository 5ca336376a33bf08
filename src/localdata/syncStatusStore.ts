import { create } from 'zustand'

export type SyncState = 'idle' | 'syncing' | 'offline' | 'error'

export interface SyncProgress {
  current: number
  total: number
  currentItem?: string
}

interface SyncStatus {
  isOnline: boolean
  syncState: SyncState
  /** Milliseconds since the epoch. */
  lastSyncTime: number | null
  pendingCount: number
  /** Changes that are no longer retried: the user has to retry or discard them. */
  givenUpCount: number
  syncProgress: SyncProgress | null
  error: string | null
}

interface SyncStatusStore extends SyncStatus {
  setOnline: (isOnline: boolean) => void
  setSyncState: (syncState: SyncState) => void
  setLastSyncTime: (lastSyncTime: number | null) => void
  setPendingCount: (pendingCount: number) => void
  setGivenUpCount: (givenUpCount: number) => void
  setSyncProgress: (syncProgress: SyncProgress | null) => void
  setError: (error: string | null) => void
  reset: () => void
}

const INITIAL: SyncStatus = {
  isOnline: true,
  syncState: 'idle',
  lastSyncTime: null,
  pendingCount: 0,
  givenUpCount: 0,
  syncProgress: null,
  error: null,
}

/** The sync state of this device: written by the sync, read by every screen. */
export const useSyncStatusStore = create<SyncStatusStore>()((set) => ({
  ...INITIAL,
  setOnline: (isOnline) => set({ isOnline, syncState: isOnline ? 'idle' : 'offline' }),
  setSyncState: (syncState) => set({ syncState }),
  setLastSyncTime: (lastSyncTime) => set({ lastSyncTime }),
  setPendingCount: (pendingCount) => set({ pendingCount }),
  setGivenUpCount: (givenUpCount) => set({ givenUpCount }),
  setSyncProgress: (syncProgress) => set({ syncProgress }),
  setError: (error) => set({ error, syncState: error === null ? 'idle' : 'error' }),
  reset: () => set(INITIAL),
}))
