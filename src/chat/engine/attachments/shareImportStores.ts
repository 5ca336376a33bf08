import { create } from 'zustand'
import type { ExifMetadata } from '@/core/upload/media/extractExifMetadata'
import { MAX_ATTACHMENTS_PER_SEND } from '../chatConstants'

/** A file that the user has shared from another app. */
export interface ShareImportItem {
  id: string
  type: 'image' | 'file'
  /** Object URL of an image; empty for other files. */
  url: string
  file: File
  name: string
  size: number
  /** The video part of a live photo. */
  videoFile?: File
  exif?: ExifMetadata
}

interface ShareImportStore {
  pendingImport: ShareImportItem[] | null
  pendingText: string | null
  pushPendingImport(items: readonly ShareImportItem[]): void
  pushPendingText(text: string): void
  /** Returns the items and clears them, so that only one composer receives them. */
  consumePendingImport(): ShareImportItem[] | null
  consumePendingText(): string | null
}

type Change = (change: Partial<ShareImportStore>) => void

const shareImport = (set: Change, get: () => ShareImportStore, limit = Infinity): ShareImportStore => ({
  pendingImport: null,
  pendingText: null,
  pushPendingImport: (items) => {
    if (items.length) set({ pendingImport: [...(get().pendingImport ?? []), ...items].slice(0, limit) })
  },
  pushPendingText: (text) => {
    const added = text.trim()
    const before = get().pendingText
    if (added) set({ pendingText: before ? `${before}\n${added}` : added })
  },
  consumePendingImport: () => {
    const { pendingImport } = get()
    set({ pendingImport: null })
    return pendingImport
  },
  consumePendingText: () => {
    const { pendingText } = get()
    set({ pendingText: null })
    return pendingText
  },
})

/** Content shared from other apps, kept until the chat with the assistant is open. */
export const useChatShareImportStore = create<ShareImportStore>()((set, get) => shareImport(set, get))

interface NotesShareImportStore extends ShareImportStore {
  /** The notes page has been opened since the app was loaded, so it will take the items. */
  importReady: boolean
  setImportReady(): void
}

export const useNotesShareImportStore = create<NotesShareImportStore>()((set, get) => ({
  ...shareImport(set, get, MAX_ATTACHMENTS_PER_SEND),
  importReady: false,
  setImportReady: () => set({ importReady: true }),
}))
