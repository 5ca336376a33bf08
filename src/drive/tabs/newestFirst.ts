import { hasMorePages, type PagedListState } from '@/localdata/queryCache/PagedList'
import type { DriveItem } from '@/services/driveApi'

/** Zero where it is unknown. */
export const timeOf = (item: { createdAt: string } | undefined): number => Date.parse(item?.createdAt ?? '') || 0

/**
 * Of one kind the files that were read may reach back a year, while those of another end yesterday. What lies beyond
 * such an end waits: the next page would push in before it. When that page can't be had, all that is known shows.
 */
export function newestFirst(lists: readonly PagedListState<DriveItem>[]): DriveItem[] {
  const ends = lists.map((list) =>
    hasMorePages(list) && !list.hasFailed && list.items.length ? timeOf(list.items.at(-1)) : -Infinity,
  )
  const end = Math.max(...ends)
  return lists
    .flatMap(({ items }) => items)
    .filter((item) => timeOf(item) >= end)
    .sort((one, other) => timeOf(other) - timeOf(one))
}
