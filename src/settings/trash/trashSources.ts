import { refreshAfter } from '@/localdata/queryCache/recordsChanged'
import { refreshAlbumAfterDelete } from '@/media/album/albumImagesApi'
import { useDeletedDiariesStore } from '@/records/diary/cards/deletedDiaries'
import { DiariesApi, type DiaryEntry } from '@/services/DiariesApi'
import { driveApi, type TrashedFile } from '@/services/driveApi'
import { GoalsApi, type Goal } from '@/services/GoalsApi'
import { WebPageApi, type WebPage } from '@/services/WebPageApi'
import { WorkoutApi, type TrashedWorkout } from '@/services/WorkoutApi'

interface TrashRecords {
  diary: DiaryEntry & { deletedAt?: string }
  goal: Goal
  webpage: WebPage
  workout: TrashedWorkout
  drive: TrashedFile
}

export type TrashType = keyof TrashRecords
type ItemOf<Type extends TrashType> = TrashRecords[Type] & { type: Type }
/** An item in the trash, with the fields that the server returns for its type. */
export type TrashItem = { [Type in TrashType]: ItemOf<Type> }[TrashType]

interface TrashSource<Type extends TrashType> {
  list: () => Promise<TrashRecords[Type][]>
  /** `restore` and `destroy` take the id of the item or, for a web page, its token. */
  restore: (id: string) => Promise<unknown>
  destroy: (id: string) => Promise<unknown>
  /** `items` is what the trash contains. */
  empty: (items: readonly TrashRecords[Type][]) => Promise<unknown>
  counted: string
}

/** The server has a separate trash for each type. */
export const TRASH_SOURCES: { readonly [Type in TrashType]: TrashSource<Type> } = {
  diary: {
    list: DiariesApi.getTrash,
    restore: async (id) => {
      await DiariesApi.restore(id)
      useDeletedDiariesStore.getState().markAsLiving([id])
    },
    destroy: DiariesApi.permanentDelete,
    empty: DiariesApi.emptyTrash,
    counted: '篇日记',
  },
  goal: {
    list: GoalsApi.getTrash,
    restore: GoalsApi.restore,
    destroy: GoalsApi.permanentDelete,
    empty: GoalsApi.emptyTrash,
    counted: '个目标',
  },
  webpage: {
    list: WebPageApi.getTrash,
    restore: WebPageApi.restore,
    destroy: WebPageApi.permanentDelete,
    empty: WebPageApi.emptyTrash,
    counted: '个网页',
  },
  workout: {
    list: WorkoutApi.getTrash,
    restore: WorkoutApi.restore,
    destroy: WorkoutApi.permanentDelete,
    empty: WorkoutApi.emptyTrash,
    counted: '个训练课程',
  },
  drive: {
    list: driveApi.getTrash,
    restore: driveApi.restoreTrashItem,
    destroy: async (id) =>
      refreshAlbumAfterDelete((await driveApi.permanentDeleteTrashItem(id))?.deletedMessageIds, [id]),
    empty: async (files) => {
      const answer = await driveApi.emptyTrash()
      // The server keeps files that are still shown in a diary or theme.
      const gone = files.filter(({ isInDiary }) => !isInDiary).map(({ id }) => id)
      await refreshAlbumAfterDelete(answer?.deletedMessageIds, gone)
    },
    counted: '个网盘文件',
  },
}

export const TRASH_TYPES = Object.keys(TRASH_SOURCES) as TrashType[]

const listOf = async <Type extends TrashType>(type: Type): Promise<TrashItem[]> =>
  (await TRASH_SOURCES[type].list()).map((record) => ({ ...record, type }) as unknown as TrashItem)

/**
 * Loads the trashes of all types, sorted by deletion date, newest first. If one of them fails, the whole request fails,
 * because the list would be incomplete.
 */
export async function fetchTrash(): Promise<TrashItem[]> {
  const lists = await Promise.all(TRASH_TYPES.map(listOf))
  return lists.flat().sort((one, other) => (other.deletedAt ?? '').localeCompare(one.deletedAt ?? ''))
}

const nameInPaths = (item: TrashItem): string => (item.type === 'webpage' ? item.token : item.id)

export const restoreFromTrash = (item: TrashItem): Promise<unknown> =>
  TRASH_SOURCES[item.type].restore(nameInPaths(item))

export const destroyForGood = (item: TrashItem): Promise<unknown> => TRASH_SOURCES[item.type].destroy(nameInPaths(item))

const emptyOne = <Type extends TrashType>(type: Type, items: readonly TrashItem[]) =>
  TRASH_SOURCES[type].empty(items.filter((item): item is ItemOf<Type> & TrashItem => item.type === type))

/**
 * Empties the trash of every type. `items` is everything that they contain. If one trash can't be emptied, the others
 * still are, and the first error is thrown at the end.
 */
export async function emptyAllTrashes(items: readonly TrashItem[]): Promise<void> {
  const outcomes = await Promise.allSettled(TRASH_TYPES.map((type) => refreshAfter(emptyOne(type, items), 'trash')))
  const failed = outcomes.find((outcome) => outcome.status === 'rejected')
  if (failed) throw failed.reason
}
