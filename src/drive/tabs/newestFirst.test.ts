import type { DriveCategory, DriveItem } from '@/services/driveApi'
import { newestFirst } from './newestFirst'

const at = (category: DriveCategory, ...days: number[]) =>
  days.map(
    (day) => ({ id: `${category} ${day}`, category, createdAt: new Date(2026, 0, day).toISOString() }) as DriveItem,
  )

test('nothing is shown beyond the point where the next page would push in', () => {
  const items = [...at('image', 20, 18), ...at('file', 19, 2), ...at('audio', 3), ...at('webpage', 21, 1)]
  const shown = (pagesRead?: number) => newestFirst(items, pagesRead, 2).map(({ id }) => id)
  expect(shown(1)).toEqual(['webpage 21', 'image 20', 'file 19', 'image 18'])
  // The second page brought nothing more of any kind.
  expect(shown(2)).toHaveLength(7)
  expect(shown()).toHaveLength(7)
})
