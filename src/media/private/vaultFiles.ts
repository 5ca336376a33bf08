import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'

/** A file as it lies outside the private space. */
export interface PlainFile extends Pick<
  ImageViewerMetadata,
  'size' | 'shotAt' | 'locationName' | 'latitude' | 'longitude' | 'livePhotoVideoUrl'
> {
  id: string
  url?: string
  thumbnailUrl?: string
  filename: string
  mimeType: string
  /** An uploaded page is a web page too. */
  webPageToken?: string
}

/** What viewers and players do with the private space. It comes from above; without it nothing of it is offered. */
export interface VaultFiles {
  /** Tells the user how it went, and gives back the ids of what was moved. */
  moveIn: (files: readonly PlainFile[]) => Promise<string[]>
  /** Decrypts a file. */
  read: (file: { fileId: string; encVersion: number; url?: string; mimeType?: string }) => Promise<Blob>
  /** Rejects with the words for the user, also when the space is locked. */
  remove: (fileId: string) => Promise<unknown>
  /** Takes what this device keeps of them in the clear. */
  followPrivate: (fileIds: readonly string[]) => Promise<unknown>
}

let files: VaultFiles | undefined

export function registerVaultFiles(given: VaultFiles): void {
  files = given
}

export const vaultFiles = (): VaultFiles | undefined => files

/** A list says that these are private: perhaps another device has moved them. Unheard, the next list says it again. */
export function followPrivateFiles(fileIds: readonly string[]): void {
  if (fileIds.length) files?.followPrivate(fileIds).catch(() => undefined)
}
