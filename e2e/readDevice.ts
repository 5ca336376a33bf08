import type { Page } from '@playwright/test'

/** Returns everything that the app has stored in the browser, as one text. */
export const readDevice = (page: Page): Promise<string> =>
  page.evaluate(async () => {
    const names = (await indexedDB.databases()).map(({ name }) => name!)
    const open = (name: string) =>
      new Promise<IDBDatabase>((resolve) => {
        const request = indexedDB.open(name)
        request.addEventListener('success', () => resolve(request.result))
      })
    const rows: unknown[] = []
    for (const name of names) {
      const database = await open(name)
      for (const table of database.objectStoreNames) {
        const all = database.transaction(table).objectStore(table).getAll()
        await new Promise((resolve) => all.addEventListener('success', resolve))
        rows.push(...(all.result as unknown[]))
      }
      database.close()
    }
    return JSON.stringify([Object.entries(localStorage), Object.entries(sessionStorage), rows])
  })
