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
