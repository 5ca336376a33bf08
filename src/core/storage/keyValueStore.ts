/**
 * `localStorage` without exceptions. If the browser refuses access, as in some private windows, nothing is stored and
 * nothing fails.
 */
export const keyValueStore = {
  read(key: string): string | null {
    try {
      return localStorage.getItem(key)
    } catch {
      return null
    }
  },

  /** The keys of all entries. */
  names(): string[] {
    try {
      return Object.keys(localStorage)
    } catch {
      return []
    }
  },

  /** Returns false if the storage is full or the browser refuses access. */
  write(key: string, value: string): boolean {
    try {
      localStorage.setItem(key, value)
      return true
    } catch {
      return false
    }
  },

  remove(key: string): void {
    try {
      localStorage.removeItem(key)
    } catch {
      // The browser refuses access.
    }
  },
}
