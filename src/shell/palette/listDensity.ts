import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { deviceStorage, followOtherTabs } from '@/core/storage/deviceStorage'

export type ListDensity = 'comfortable' | 'compact'

interface DensityStore {
  density: ListDensity
  setDensity: (value: string) => void
  toggleDensity: () => void
}

const toDensity = (value: unknown): ListDensity => (value === 'compact' ? 'compact' : 'comfortable')

const showDensity = (density: ListDensity) => document.documentElement.setAttribute('data-density', density)

/** The row height of lists in wide windows, saved on the device. */
export const usePcDensityStore = create<DensityStore>()(
  persist(
    (set, get) => ({
      density: 'comfortable',
      setDensity: (value) => {
        const density = toDensity(value)
        showDensity(density)
        set({ density })
      },
      toggleDensity: () => get().setDensity(get().density === 'compact' ? 'comfortable' : 'compact'),
    }),
    {
      name: 'velmorine:pc-density',
      storage: deviceStorage,
      partialize: ({ density }) => ({ density }),
      merge: (stored, current) => ({
        ...current,
        density: toDensity((stored as Partial<DensityStore> | null)?.density),
      }),
      onRehydrateStorage: () => (state) => {
        if (state) showDensity(state.density)
      },
    },
  ),
)
followOtherTabs(usePcDensityStore)
