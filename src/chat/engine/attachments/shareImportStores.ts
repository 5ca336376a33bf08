import { create } from 'zustand'
import type { ExifMetadata } from '@/core/upload/media/extractExifMetadata'
import { MAX_ATTACHMENTS_PER_SEND } from '../chatConstants'

/** A file that another app handed over. */
export interface ShareImportItem {
  id: string
  type: 'image' | 'file'
  /** Shows a picture; empty for any other file. */
  url: string
  file: File
  name: string
  size: number
  /** What moves in a motion photo. */
  videoFile?: File
  exif?: ExifMetadata
}

interface ShareImportStore {
  pendingImport: ShareImportItem[] | null
  pendingText: string | null
  pushPendingImport(items: readonly ShareImportItem[]): void
  pushPendingText(text: string): void
  /** What is taken is gone: a share lands in one composer only. */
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

/** Waits here until the assistant's chat is open. */
export const useChatShareImportStore = create<ShareImportStore>()((set, get) => shareImport(set, get))

interface NotesShareImportStore extends ShareImportStore {
  /** The jottings have been open in this run of the app, so pushed items are taken. */
  importReady: boolean
  setImportReady(): void
}

export const useNotesShareImportStore = create<NotesShareImportStore>()((set, get) => ({
  ...shareImport(set, get, MAX_ATTACHMENTS_PER_SEND),
  importReady: false,
  setImportReady: () => set({ importReady: true }),
}))
