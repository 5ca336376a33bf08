import { createJSONStorage } from 'zustand/middleware'
import { keyValueStore } from './keyValueStore'

/**
 * Where stores keep themselves. The browser's own storage would throw into the code that changes one, or never answer.
 */
export const deviceStorage = createJSONStorage<unknown>(() => ({
  getItem: (name) => keyValueStore.read(name),
  // A store gives on what this gives back, and an effect that changes the store would take it for its clean-up.
  setItem: (name, text) => void keyValueStore.write(name, text),
  removeItem: (name) => keyValueStore.remove(name),
}))
