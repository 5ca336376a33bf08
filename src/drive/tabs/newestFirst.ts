import type { PagedListState } from '@/localdata/queryCache/PagedList'
import type { DriveItem } from '@/services/driveApi'

/** Returns 0 if the time is unknown. */
export const timeOf = (item: { createdAt: string } | undefined): number => Date.parse(item?.createdAt ?? '') || 0

/**
 * Merges the lists, newest first. The loaded photos may go back a year while the loaded documents end yesterday. Then
 * the older photos are held back, because the next page of documents belongs above them. If that page can't be loaded,
 * everything is shown.
 */
export function newestFirst(lists: readonly PagedListState<DriveItem>[]): DriveItem[] {
  const ends = lists.map((list) =>
    list.hasMore && !list.hasFailed && list.items.length ? timeOf(list.items.at(-1)) : -Infinity,
  )
  const end = Math.max(...ends)
  return lists
    .flatMap(({ items }) => items)
    .filter((item) => timeOf(item) >= end)
    .sort((one, other) => timeOf(other) - timeOf(one))
}
