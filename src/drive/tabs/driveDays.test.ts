import type { DriveFolder, DriveItem } from '@/services/driveApi'
import { canGoTo } from '../folders/DriveMoveSheet'
import { groupDriveDays } from './driveDays'

const today = '2026-03-11'
const at = (day: number, hour: number) => new Date(2026, 2, day, hour).toISOString()
const file = (id: string, createdAt: string) => ({ id, createdAt }) as DriveItem
const folder = (id: string, createdAt = '', parentId: string | null = null) =>
  ({ id, createdAt, parentId }) as DriveFolder

const shown = (items: DriveItem[], folders: DriveFolder[]) =>
  groupDriveDays(items, folders, today).map(({ label, runs }) =>
    [label, ...runs.map((run) => (run.folders ?? run.items).map(({ id }) => id).join(''))].join(' '),
  )

test('folders are sorted among the files by time, before files of the same time', () => {
  const files = [file('a', at(11, 9)), file('b', at(10, 9)), file('c', at(10, 8)), file('d', '')]
  expect(shown(files, [folder('X', at(10, 9)), folder('Y', at(12, 9))])).toEqual([
    '3月12日 Y',
    '今天 a',
    '昨天 X bc',
    '未知日期 d',
  ])
})

test('without folders the files keep the order of the server', () => {
  expect(shown([file('a', at(10, 9)), file('b', at(11, 9)), file('c', at(10, 8))], [])).toEqual([
    '昨天 a',
    '今天 b',
    '昨天 c',
  ])
})

test('a folder cannot be moved into itself, into its subfolders or to where it already is', () => {
  const moving = folder('moving', '', 'home')
  const listing = (parentId: string | null, ...path: string[]) => ({
    parentId,
    folders: [],
    breadcrumb: path.map((id) => ({ id, name: id })),
  })
  expect(canGoTo('other', moving, listing('other', 'other'))).toBe(true)
  expect(canGoTo(null, moving, listing(null))).toBe(true)
  expect(canGoTo('home', moving, listing('home', 'home'))).toBe(false)
  expect(canGoTo('moving', moving, listing('moving', 'home', 'moving'))).toBe(false)
  expect(canGoTo('inner', moving, listing('inner', 'home', 'moving', 'inner'))).toBe(false)
  // The target folder isn't loaded yet, so it could be inside the moved folder.
  expect(canGoTo('other', moving, listing('home', 'home'))).toBe(false)
  expect(canGoTo('other')).toBe(true)
})
