import { create } from 'zustand'
import { keyValueStore } from '@/core/storage/keyValueStore'

export type DriveViewMode = 'grid' | 'list'

const KEY = 'drive:view-mode'

interface ViewModeStore {
  viewMode: DriveViewMode
  setViewMode: (viewMode: DriveViewMode) => void
}

/** Grid or list, shared by all pages of the drive. */
export const useDriveViewMode = create<ViewModeStore>()((set) => ({
  viewMode: keyValueStore.read(KEY) === 'list' ? 'list' : 'grid',
  setViewMode: (viewMode) => {
    set({ viewMode })
    keyValueStore.write(KEY, viewMode)
  },
}))

if (typeof window !== 'undefined')
  window.addEventListener('storage', ({ key, newValue }) => {
    if (key === KEY && (newValue === 'grid' || newValue === 'list')) useDriveViewMode.setState({ viewMode: newValue })
  })
