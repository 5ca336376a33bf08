/** The bytes of uploaded files. On disk a file appears under its name only when it is complete. */
import { mkdir, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

export interface FileStore {
  write(name: string, bytes: Uint8Array): Promise<void>
  read(name: string): Promise<Uint8Array<ArrayBuffer> | undefined>
  /** With the small copy that was made of a photo. */
  remove(name: string): Promise<void>
  names(): Promise<string[]>
}

export const smallNameOf = (name: string) => `${name}.small`

export function createDiskFiles(folder: string): FileStore {
  // Names are ids that the server itself made, never a sender's text.
  const place = (name: string) => join(folder, name)
  return {
    async write(name, bytes) {
      const unfinished = `${place(name)}.new`
      await mkdir(folder, { recursive: true })
      try {
        // The app may delete the only other copy at once.
        await writeFile(unfinished, bytes, { flush: true })
        await rename(unfinished, place(name))
      } catch (failure) {
        // Else what found no room would keep the disk full.
        await rm(unfinished, { force: true })
        throw failure
      }
    },
    read: (name) =>
      readFile(place(name)).then(
        (bytes) => new Uint8Array(bytes),
        () => undefined,
      ),
    async remove(name) {
      for (const each of [name, smallNameOf(name)]) await rm(place(each), { force: true })
    },
    names: () => readdir(folder).catch(() => []),
  }
}

export function createMemoryFiles(): FileStore {
  const files = new Map<string, Uint8Array<ArrayBuffer>>()
  return {
    async write(name, bytes) {
      files.set(name, new Uint8Array(bytes))
    },
    read: async (name) => files.get(name),
    async remove(name) {
      for (const each of [name, smallNameOf(name)]) files.delete(each)
    },
    names: async () => [...files.keys()],
  }
}
