/** The browser's small store. Where it refuses, as in some private windows, nothing is kept and nothing breaks. */
export const keyValueStore = {
  read(key: string): string | null {
    try {
      return localStorage.getItem(key)
    } catch {
      return null
    }
  },

  /** Of all entries. */
  names(): string[] {
    try {
      return Object.keys(localStorage)
    } catch {
      return []
    }
  },

  /** False when the browser has refused: it is full or forbidden. */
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
      // Forbidden.
    }
  },
}
