/** The bytes of uploaded files. On disk a file appears under its name only when it is complete. */
import { createReadStream } from 'node:fs'
import { chmod, mkdir, readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { Readable } from 'node:stream'

export type Bytes = Uint8Array<ArrayBuffer>

/** A film has no room in memory: its bytes come and go piece by piece. */
export type Pieces = AsyncIterable<Uint8Array>

export interface FileStore {
  write(name: string, bytes: Uint8Array | Pieces): Promise<void>
  /** The whole file; nothing when there is none. One that is too large for that is a failure. */
  read(name: string): Promise<Bytes | undefined>
  size(name: string): Promise<number | undefined>
  /** Both bytes are sent too. Without them it is the whole file. */
  stream(name: string, first?: number, last?: number): ReadableStream<Uint8Array>
  /** With the small copy that was made of a photo. */
  remove(name: string): Promise<void>
  names(): Promise<string[]>
}

export const smallNameOf = (name: string) => `${name}.small`

const unlessMissing = (failure: NodeJS.ErrnoException): undefined => {
  if (failure.code !== 'ENOENT') throw failure
}

const PRIVATE = 0o700

export function createDiskFiles(folder: string): FileStore {
  // One that was there before may let every user of this computer look at the photos. Some disks know no rights.
  void chmod(folder, PRIVATE).catch(() => {})
  // Names are ids that the server itself made, never a sender's text.
  const place = (name: string) => join(folder, name)
  return {
    async write(name, bytes) {
      const unfinished = `${place(name)}.new`
      await mkdir(folder, { recursive: true, mode: PRIVATE })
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
    read: (name) => readFile(place(name)).then((bytes) => new Uint8Array(bytes), unlessMissing),
    size: (name) => stat(place(name)).then(({ size }) => size, unlessMissing),
    stream: (name, start, end) =>
      Readable.toWeb(createReadStream(place(name), { start, end })) as ReadableStream<Uint8Array>,
    async remove(name) {
      for (const each of [name, smallNameOf(name)]) await rm(place(each), { force: true })
    },
    names: () => readdir(folder).catch(() => []),
  }
}

export function createMemoryFiles(): FileStore {
  const files = new Map<string, Bytes>()
  return {
    async write(name, bytes) {
      files.set(name, await wholeOf(bytes))
    },
    read: async (name) => files.get(name),
    size: async (name) => files.get(name)?.length,
    stream: (name, first = 0, last = Infinity) => new Blob([files.get(name)!.slice(first, last + 1)]).stream(),
    async remove(name) {
      for (const each of [name, smallNameOf(name)]) files.delete(each)
    },
    names: async () => [...files.keys()],
  }
}

export async function wholeOf(bytes: Uint8Array | Pieces): Promise<Bytes> {
  if (bytes instanceof Uint8Array) return new Uint8Array(bytes)
  const all: Uint8Array[] = []
  for await (const piece of bytes) all.push(piece)
  return new Uint8Array(Buffer.concat(all))
}
