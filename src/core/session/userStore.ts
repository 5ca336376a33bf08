import { createJSONStorage } from 'zustand/middleware'

/** The names of what the signed-in user left in a storage area. They outlive the run that wrote them. */
const NAMES_KEY = 'velmorine:user-entries'

/**
 * Small things that end with the session, even when the page that wrote them never opens again. Where the browser
 * refuses, nothing is kept and nothing breaks.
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
        // The name first: an entry that isn't named would stay for ever.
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

/** As `userStore`, for one tab alone. */
export const userTabStore = createUserStore(() => sessionStorage)

/** Where a user's stores keep themselves. */
export const userStorage = createJSONStorage<unknown>(() => ({
  getItem: userStore.read,
  setItem: userStore.write,
  removeItem: userStore.remove,
}))

export function removeUserEntries(): void {
  userStore.removeAll()
  userTabStore.removeAll()
}
