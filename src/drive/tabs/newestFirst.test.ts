import type { PagedListState } from '@/localdata/queryCache/PagedList'
import type { DriveCategory, DriveItem } from '@/services/driveApi'
import { newestFirst } from './newestFirst'

const at = (category: DriveCategory, ...days: number[]) =>
  days.map(
    (day) => ({ id: `${category} ${day}`, category, createdAt: new Date(2026, 0, day).toISOString() }) as DriveItem,
  )

const list = (items: DriveItem[], more: Partial<PagedListState<DriveItem>> = {}) =>
  ({ items, hasMore: false, ...more }) as PagedListState<DriveItem>

test('files that belong below a page not loaded yet are held back, unless that page can’t be loaded', () => {
  const others = [list(at('file', 19, 2)), list(at('audio', 3)), list(at('webpage', 21, 1))]
  const shown = (photos: Partial<PagedListState<DriveItem>>) =>
    newestFirst([list(at('image', 20, 18), photos), ...others]).map(({ id }) => id)
  expect(shown({ hasMore: true })).toEqual(['webpage 21', 'image 20', 'file 19', 'image 18'])
  expect(shown({})).toHaveLength(7)
  expect(shown({ hasMore: true, hasFailed: true })).toHaveLength(7)
})
