import { createJSONStorage } from 'zustand/middleware'

/** Lists the keys of all entries of the signed-in user, so that a later run of the app can delete them. */
const NAMES_KEY = 'velmorine:user-entries'

/**
 * Storage for small values that are deleted when the session ends, even if the page that wrote them is never opened
 * again. If the browser refuses access, nothing is stored and nothing fails.
 */
function createUserStore(area: () => Storage) {
  const attempt = <Value>(step: (storage: Storage) => Value): Value | null => {
    try {
      return step(area())
    } catch {
      return null
    }
  }
  return {
    read: (key: string): string | null => attempt((storage) => storage.getItem(key)),
    write: (key: string, value: string): void =>
      void attempt((storage) => {
        const names = readNames(storage)
        // The key is listed first, because an entry that isn't in the list would never be deleted.
        if (!names.includes(key)) storage.setItem(NAMES_KEY, JSON.stringify([...names, key]))
        storage.setItem(key, value)
      }),
    remove: (key: string): void => void attempt((storage) => storage.removeItem(key)),
    removeAll: (): void =>
      void attempt((storage) => [...readNames(storage), NAMES_KEY].forEach((key) => storage.removeItem(key))),
  }
}

function readNames(storage: Storage): string[] {
  try {
    const names: unknown = JSON.parse(storage.getItem(NAMES_KEY) ?? '[]')
    return Array.isArray(names) ? names.filter((name) => typeof name === 'string') : []
  } catch {
    return []
  }
}

export const userStore = createUserStore(() => localStorage)

/** Like `userStore`, but for this tab only. */
export const userTabStore = createUserStore(() => sessionStorage)

/** The storage of persisted zustand stores that belong to the user. */
export const userStorage = createJSONStorage<unknown>(() => ({
  getItem: userStore.read,
  setItem: userStore.write,
  removeItem: userStore.remove,
}))

export function removeUserEntries(): void {
  userStore.removeAll()
  userTabStore.removeAll()
}
