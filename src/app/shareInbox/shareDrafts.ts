/*
 * Queues shared files from their arrival until their import, together with the chosen destination.
 * `ShareInbox` adds drafts, sets the destination, then imports the first draft and removes it by
 * id until none is left. After that it resets the destination, so that the next share asks again.
 */
import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import type { ShareItem } from '@/core/platform/nativePlugins'
import { endsWithSession } from '@/core/session/sessionEnd'
import { deviceStorage } from '@/core/storage/deviceStorage'

type ShareKind = 'audio' | 'video' | 'image' | 'file'

/** Where shared files may go. */
export type ShareDestination = 'notes' | 'chat'

/** A file that another app has shared and that hasn't been imported yet. */
export interface ShareDraft extends ShareItem {
  id: string
  ts: number
  kind: ShareKind
}

const KINDS: [ShareKind, RegExp][] = [
  ['audio', /\.(mp3|wav|m4a|aac|ogg|flac|amr)$/i],
  ['video', /\.(mp4|mov|m4v|avi|webm|mkv)$/i],
  ['image', /\.(jpe?g|png|gif|webp|hei[cf]|bmp|avif)$/i],
]

/**
 * The first row that matches by type or by name wins, so `video/mp4` with the name `a.mp3` is
 * audio. A file that matches no row is a `file`.
 */
export function shareKind({ name, mimeType }: Pick<ShareItem, 'name' | 'mimeType'>): ShareKind {
  const type = (mimeType || '').toLowerCase()
  return KINDS.find(([kind, names]) => type.startsWith(`${kind}/`) || names.test(name))?.[0] ?? 'file'
}

/** Identifies a file, as the phone may report it several times. */
export const shareKey = ({ uri, name, size }: ShareItem): string => `${uri}|${name}|${size}`

/**
 * The random part separates files that are added in the same millisecond.
 */
export const newShareId = (): string => `share-${Date.now()}-${Math.random().toString(36).slice(2, 9)}`

interface ShareDraftsStore {
  /** Oldest first. Files that remain from an earlier run of the app are offered again. */
  drafts: ShareDraft[]
  /**
   * Not persisted, so after a restart the user is asked again about the remaining drafts.
   */
  destination: ShareDestination | null
  addDrafts(items: readonly ShareItem[]): void
  removeDraft(id: string): void
  setDestination(destination: ShareDestination | null): void
}

export const useShareDraftsStore = create<ShareDraftsStore>()(
  persist(
    (set, get) => ({
      drafts: [],
      destination: null,
      addDrafts: (items) => {
        const known = new Set(get().drafts.map(shareKey))
        // `add` returns the set, which is truthy, so this also drops duplicates within `items`.
        // Only queued files count as known.
        const added = items.filter((item) => !known.has(shareKey(item)) && known.add(shareKey(item)))
        const toDraft = ({ uri, name, mimeType, size, platform }: ShareItem): ShareDraft => ({
          id: newShareId(),
          ts: Date.now(),
          kind: shareKind({ name, mimeType }),
          uri,
          name,
          mimeType,
          size,
          platform,
        })
        if (added.length) set({ drafts: [...get().drafts, ...added.map(toDraft)] })
      },
      removeDraft: (id) => set({ drafts: get().drafts.filter((draft) => draft.id !== id) }),
      setDestination: (destination) => set({ destination }),
    }),
    { name: 'velmorine-share-drafts', storage: deviceStorage, version: 0, partialize: ({ drafts }) => ({ drafts }) },
  ),
)
endsWithSession(useShareDraftsStore, 'drafts')
