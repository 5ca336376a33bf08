import type { StateStorage } from 'zustand/middleware'
import { keyValueStore } from '@/core/base/keyValueStore'

/** For stores that keep preferences. The browser's own storage would throw into whoever changes one of them. */
export const deviceStorage: StateStorage = {
  getItem: (name) => keyValueStore.read(name),
  setItem: (name, value) => keyValueStore.write(name, value),
  removeItem: (name) => keyValueStore.remove(name),
}
