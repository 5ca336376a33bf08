import { createJSONStorage } from 'zustand/middleware'
import { keyValueStore } from './keyValueStore'

/**
 * The storage of persisted zustand stores. With `localStorage` itself, a browser that refuses access would cause errors
 * in the code that changes a store, or the store would never finish loading.
 */
export const deviceStorage = createJSONStorage<unknown>(() => ({
  getItem: (name) => keyValueStore.read(name),
  // `void`, because `setState` returns this result. If an effect returns the result of `setState`, React would take it
  // for the effect's clean-up function.
  setItem: (name, text) => void keyValueStore.write(name, text),
  removeItem: (name) => keyValueStore.remove(name),
}))

interface PersistedStore {
  persist: { getOptions: () => { name?: string }; rehydrate: () => unknown }
}

/** Applies what the user changes in another tab. Otherwise this tab would show the old value, and could save it again. */
export function followOtherTabs({ persist }: PersistedStore): void {
  if (typeof window === 'undefined') return
  window.addEventListener('storage', ({ key }) => {
    if (key === persist.getOptions().name) void persist.rehydrate()
  })
}
