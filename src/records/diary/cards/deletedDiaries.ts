import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { endsWithSession } from '@/core/session/sessionEnd'
import { userStorage } from '@/core/session/userStore'

interface DeletedDiaries {
  deletedIds: string[]
  markAsDeleted: (id: string) => void
  /** Diaries that were read again: someone has taken them out of the trash. */
  markAsLiving: (ids: readonly string[]) => void
}

/** Diaries of which this device knows that they are gone: their cards in every chat say so. */
export const useDeletedDiariesStore = create<DeletedDiaries>()(
  persist(
    (set, get) => ({
      deletedIds: [],
      markAsDeleted: (id) => set(({ deletedIds }) => ({ deletedIds: [...new Set([...deletedIds, id])] })),
      markAsLiving: (ids) => {
        const { deletedIds } = get()
        if (ids.some((id) => deletedIds.includes(id))) set({ deletedIds: deletedIds.filter((id) => !ids.includes(id)) })
      },
    }),
    { name: 'deleted-diaries', version: 1, storage: userStorage, partialize: ({ deletedIds }) => ({ deletedIds }) },
  ),
)
endsWithSession(useDeletedDiariesStore)
