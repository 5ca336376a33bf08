import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { deviceStorage, followOtherTabs } from '@/core/storage/deviceStorage'

interface ReplySuggestionsSetting {
  enabled: boolean
  setEnabled(enabled: boolean): void
}

/** Whether follow-up messages are suggested while the text field is empty. Stored on the device. */
export const useReplySuggestionsSetting = create<ReplySuggestionsSetting>()(
  persist((set) => ({ enabled: true, setEnabled: (enabled) => set({ enabled }) }), {
    name: 'velmorine:reply-suggestions',
    storage: deviceStorage,
    version: 0,
    partialize: ({ enabled }) => ({ enabled }),
  }),
)
followOtherTabs(useReplySuggestionsSetting)
