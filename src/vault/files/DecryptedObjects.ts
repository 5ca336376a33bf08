import { createSafeObjectUrl } from '@/core/device/createSafeObjectUrl'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'

export type VaultObjectKind = 'content' | 'thumbnail'

interface DecryptedObject {
  url: string
  bytes: number
  fileId: string
  kind: VaultObjectKind
}

const MAX_BYTES = 256 * 1024 * 1024

const isOnView = ({ url, fileId }: DecryptedObject): boolean =>
  document.querySelector(`[src="${url}"]`) !== null || useAudioPlayerStore.getState().current?.id === fileId

/**
 * Object URLs of decrypted files, so that opening a file again needs no download. Above the limit, the least recently
 * used ones are revoked.
 */
export class DecryptedObjects {
  /** The decrypted files, in the order of their last use. */
  private readonly objects = new Map<string, DecryptedObject>()
  private readonly running = new Map<string, Promise<string>>()

  async urlOf(fileId: string, kind: VaultObjectKind, decrypt: () => Promise<Blob>): Promise<string> {
    const key = `${fileId}:${kind}`
    const known = this.objects.get(key)
    if (known) {
      this.keep(key, known)
      return known.url
    }
    const running = this.running.get(key)
    if (running) return running
    const work = decrypt().then(async (plain) => {
      const object = { url: await createSafeObjectUrl(plain), bytes: plain.size, fileId, kind }
      this.keep(key, object)
      this.makeRoom(object)
      return object.url
    })
    this.running.set(key, work)
    try {
      return await work
    } finally {
      if (this.running.get(key) === work) this.running.delete(key)
    }
  }

  drop(fileIds: readonly string[]): void {
    for (const [key, object] of this.objects) if (fileIds.includes(object.fileId)) this.remove(key, object)
  }

  clear(): void {
    for (const [key, object] of this.objects) this.remove(key, object)
    this.running.clear()
  }

  private keep(key: string, object: DecryptedObject): void {
    this.objects.delete(key)
    this.objects.set(key, object)
  }

  private makeRoom(newest: DecryptedObject): void {
    const all = [...this.objects.values()]
    const sizeOf = (objects: readonly DecryptedObject[]) => objects.reduce((sum, { bytes }) => sum + bytes, 0)
    this.shrink('content', sizeOf(all), newest)
    // A long video on screen must not remove the thumbnails of the list behind it, so they have their own limit.
    this.shrink('thumbnail', sizeOf(all.filter(({ kind }) => kind === 'thumbnail')), newest)
  }

  private shrink(kind: VaultObjectKind, size: number, newest: DecryptedObject): void {
    let left = size
    for (const [key, object] of this.objects) {
      if (left <= MAX_BYTES) return
      if (object.kind !== kind || object === newest || isOnView(object)) continue
      this.remove(key, object)
      left -= object.bytes
    }
  }

  private remove(key: string, { url }: DecryptedObject): void {
    URL.revokeObjectURL(url)
    this.objects.delete(key)
  }
}
