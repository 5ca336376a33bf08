import { createJSONStorage } from 'zustand/middleware'
import { keyValueStore } from '@/core/base/keyValueStore'

/** Where the look is kept. The browser's own storage would throw into whoever changes it, or never answer. */
export const lookStorage = createJSONStorage<unknown>(() => ({
  getItem: (name) => keyValueStore.read(name),
  setItem: (name, text) => keyValueStore.write(name, text),
  removeItem: (name) => keyValueStore.remove(name),
}))
