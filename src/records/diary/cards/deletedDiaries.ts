import { create } from 'zustand'
import { persist } from 'zustand/middleware'
import { endsWithSession } from '@/core/session/sessionEnd'
import { userStorage } from '@/core/session/userStore'

interface DeletedDiaries {
  deletedIds: string[]
  markAsDeleted: (id: string) => void
  /**
   * Removes ids from `deletedIds`. Called with diaries that the server still has, because they may have been restored
   * from the trash.
   */
  markAsLiving: (ids: readonly string[]) => void
}

/** Ids of diaries that are known to be deleted. Their cards in all chats say so. */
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
