/** Stores the content of uploaded files. A file has another name until it is complete, so nobody reads half of it. */
import { createReadStream, openAsBlob } from 'node:fs'
import { chmod, mkdir, readdir, readFile, rename, rm, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { Readable } from 'node:stream'

export type Bytes = Uint8Array<ArrayBuffer>

/** The content of a file that may be too large for memory, such as a video, in chunks. */
export type Chunks = AsyncIterable<Uint8Array>

export interface FileStore {
  write(name: string, bytes: Uint8Array | Chunks): Promise<void>
  /** The whole file, or `undefined` when there is none. Throws when it is too large for memory. */
  read(name: string): Promise<Bytes | undefined>
  size(name: string): Promise<number | undefined>
  /** `first` and `last` are byte positions, both included. Without them the whole file is sent. */
  stream(name: string, first?: number, last?: number): ReadableStream<Uint8Array>
  /** For reading only some parts of the file. The rest isn't loaded into memory. */
  open(name: string): Promise<Blob>
  /** Also removes the small copy of a photo. */
  remove(name: string): Promise<void>
  names(): Promise<string[]>
}

export const smallNameOf = (name: string) => `${name}.small`

const unlessMissing = (failure: NodeJS.ErrnoException): undefined => {
  if (failure.code !== 'ENOENT') throw failure
}

const PRIVATE = 0o700

export function createDiskFiles(folder: string): FileStore {
  // An existing folder may be readable for other users of this computer. Errors are ignored, because some disks have no
  // permissions.
  void chmod(folder, PRIVATE).catch(() => {})
  // Names are ids that the server has generated, never text from a client, so they are safe in a path.
  const place = (name: string) => join(folder, name)
  return {
    async write(name, bytes) {
      const unfinished = `${place(name)}.new`
      await mkdir(folder, { recursive: true, mode: PRIVATE })
      try {
        // Flushed to disk, because the app may delete the only other copy right after this.
        await writeFile(unfinished, bytes, { flush: true })
        await rename(unfinished, place(name))
      } catch (failure) {
        // If the disk is full, the incomplete file would otherwise keep it full.
        await rm(unfinished, { force: true })
        throw failure
      }
    },
    read: (name) => readFile(place(name)).then((bytes) => new Uint8Array(bytes), unlessMissing),
    size: (name) => stat(place(name)).then(({ size }) => size, unlessMissing),
    stream: (name, start, end) =>
      Readable.toWeb(createReadStream(place(name), { start, end })) as ReadableStream<Uint8Array>,
    open: (name) => openAsBlob(place(name)),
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
      files.set(name, await readWhole(bytes))
    },
    read: async (name) => files.get(name),
    size: async (name) => files.get(name)?.length,
    stream: (name, first = 0, last = Infinity) => new Blob([files.get(name)!.slice(first, last + 1)]).stream(),
    open: async (name) => new Blob([files.get(name)!]),
    async remove(name) {
      for (const each of [name, smallNameOf(name)]) files.delete(each)
    },
    names: async () => [...files.keys()],
  }
}

export async function readWhole(bytes: Uint8Array | Chunks): Promise<Bytes> {
  if (bytes instanceof Uint8Array) return new Uint8Array(bytes)
  const all: Uint8Array[] = []
  for await (const piece of bytes) all.push(piece)
  return new Uint8Array(Buffer.concat(all))
}
