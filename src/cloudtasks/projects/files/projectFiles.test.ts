/*
 * Tests the path helpers, the rows of the tree and the `ProjectFolder` store without rendering
 * anything. The first two tests pass plain data to pure functions. The other two replace
 * `listFolder` with a spy, so that they can choose the order of the answers or make one fail, and
 * then check the state of the store.
 */
import { ProjectConversationApi, type WorkspaceEntry, type WorkspaceListing } from '@/services/ProjectConversationApi'
import { ProjectFolder } from './ProjectFolder'
import { treeRows } from './treeRows'
import { levelsOf, sortEntries } from './workspacePaths'

const file = (path: string): WorkspaceEntry => ({ path, type: 'file' })
/**
 * By default a live, empty, incomplete listing from a running PC. `isComplete` has to be false for
 * the tests that open a folder, because `open` requests nothing after a complete listing.
 */
const listing = (fields: Partial<WorkspaceListing> = {}): WorkspaceListing => ({
  source: 'live',
  entries: [],
  fileCount: 0,
  dirCount: 0,
  totalBytes: 0,
  truncated: false,
  syncedAt: null,
  nodeOnline: true,
  waking: false,
  isComplete: false,
  ...fields,
})

afterEach(() => void vi.restoreAllMocks())

test('folders come first, numbers are sorted by value, and irregular paths are normalised', () => {
  // The path " / " has no parts left once normalised, so its entry is dropped: four entries go in
  // and three come out.
  const entries = [file('img10.png'), file('./img9.png'), file(' / '), { path: 'src//lib\\', type: 'dir' } as const]
  expect(sortEntries(entries).map(({ path }) => path)).toEqual(['src/lib', 'img9.png', 'img10.png'])
  // Only the file is listed. The folders "a" and "a/b" are derived from its path.
  const levels = [...levelsOf([file('a/b/c.txt')])].map(([path, level]) => [path, level.map((entry) => entry.path)])
  expect(Object.fromEntries(levels)).toEqual({ '': ['a'], a: ['a/b'], 'a/b': ['a/b/c.txt'] })
})

test('an open folder shows whether it is loading, empty, incomplete or failed', () => {
  // "new" gets no entry in `levels` below, which is the state of a folder whose content hasn't
  // been requested yet.
  const folders = ['new', 'empty', 'cut', 'bad'].map((path) => ({ path, type: 'dir' }) as const)
  const levels = new Map([
    ['empty', { entries: [] }],
    ['cut', { entries: [file('cut/a')], isCut: true }],
    ['bad', { entries: [], hasFailed: true }],
  ])
  // The root has to be open too, or its own row would be the only one.
  const rows = treeRows({ entries: folders, levels, opened: new Set(['', ...folders.map(({ path }) => path)]) })
  expect(rows.filter(({ kind }) => kind === 'note').map(({ name }) => name)).toEqual([
    '加载中…',
    '空目录',
    '这一层条目太多，只显示了前一部分',
    '加载失败，点击重试',
  ])
})

test('a response requested before the cloud PC was started is ignored', async () => {
  const answers: ((answer: WorkspaceListing) => void)[] = []
  vi.spyOn(ProjectConversationApi, 'listFolder').mockImplementation(
    () => new Promise((resolve) => answers.push(resolve)),
  )
  const folder = new ProjectFolder('p')
  // Each call reaches `listFolder` before its first `await`, so the indexes in `answers` follow
  // the order of the calls: 0 is the first load, 1 the subfolder, 2 the refresh.
  const [first, level, wake] = [folder.load(), folder.open('a'), folder.load({ wake: true })]
  // Answered first, so `generation` is already 1 when the answer for "a" arrives. That request
  // started at 0 and is dropped.
  answers[2]!(listing({ source: 'cache', nodeOnline: false, waking: true }))
  answers[0]!(listing({ entries: [file('old')] }))
  answers[1]!(listing({ entries: [file('a/old')] }))
  expect([await first, await wake]).toEqual([false, true])
  await level
  expect(folder.store.getState()).toMatchObject({ isWaking: true, listing: { source: 'cache', entries: [] } })
  expect(folder.store.getState().levels.size).toBe(0)

  const look = folder.pollWhileWaking()
  answers[3]!(listing({ entries: [file('new')] }))
  await look
  expect(folder.store.getState()).toMatchObject({ isWaking: false, listing: { entries: [{ path: 'new' }] } })
})

test('a failed refresh closes no folder', async () => {
  const list = vi.spyOn(ProjectConversationApi, 'listFolder').mockResolvedValue(listing({ entries: [file('a/b')] }))
  const folder = new ProjectFolder('p')
  await folder.load()
  await folder.open('a')
  const { generation, levels } = folder.store.getState()
  // Applies to the next call only. Later calls get the listing from above again.
  list.mockRejectedValueOnce(new Error('云电脑离线'))
  expect(await folder.load({ wake: true })).toBe(false)
  // `generation` and `levels` change together with a new listing, so a refresh that fails leaves
  // both as they were.
  expect(folder.store.getState()).toMatchObject({ generation, levels, error: '云电脑离线' })
  await folder.load({ wake: true })
  expect(folder.store.getState().generation).toBe(generation + 1)
})
