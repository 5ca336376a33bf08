import { hasApkExtension } from './installerPackages'
import {
  detailPaneEntryKey,
  entityFromPaneParam,
  openEntryInStack,
  paneActionsFor,
  parsePaneParam,
  pushEntryOnStack,
  type DetailPaneEntry,
} from './paneEntry'
import { clampPaneWidth, defaultPaneWidth } from './paneWidth'

const goal = (id: string): DetailPaneEntry => ({ kind: 'entity', entity: 'goal', id, title: id })
const keys = (stack: readonly DetailPaneEntry[]) => stack.map((entry) => detailPaneEntryKey(entry).slice(12))

test('the stack holds up to three different entries, and opening one replaces them all', () => {
  const stack = ['a', 'b', 'c', 'a', 'd'].map(goal).reduce(pushEntryOnStack, [] as readonly DetailPaneEntry[])
  expect(keys(stack)).toEqual(['c', 'a', 'd'])
  expect(openEntryInStack(stack, goal('d'))).toBe(stack)
  expect(keys(openEntryInStack(stack, goal('a')))).toEqual(['a'])
})

test.each([
  [1440, 590],
  [1920, 830],
  [1280, 510],
  [5000, 2370],
  [0, 420],
])('a window of %i px gives a pane of %i px', (viewport, width) => {
  expect(defaultPaneWidth(viewport)).toBe(width)
})

test('the pane leaves room for the page', () => {
  expect([300, 5000].map((width) => clampPaneWidth(width, 1920))).toEqual([420, 1240])
  expect(clampPaneWidth(700, 1280)).toBe(600)
  expect(clampPaneWidth(700.6)).toBe(701)
})

test.each([
  ['entity:diary:42', { entity: 'diary', id: '42', title: '日记' }],
  ['entity:diary:', undefined],
  ['entity:constructor:1', undefined],
  ['file:7', undefined],
  [null, undefined],
])('the parameter %s restores %j', (value, entry) => {
  const found = entityFromPaneParam(value)
  if (entry) expect(found).toMatchObject(entry)
  else expect(found).toBeUndefined()
})

test('an invalid parameter is ignored', () => {
  expect(parsePaneParam('webpage:a:b')).toEqual({ kind: 'webpage', key: 'a:b' })
  expect([':x', 'file:', 'note:1', ''].map(parsePaneParam)).toEqual([undefined, undefined, undefined, undefined])
})

test('private files have no actions, and installer packages can not be shared', () => {
  const file = (filename: string, vaultMode?: boolean) =>
    paneActionsFor({ kind: 'file', fileId: '1', filename, vaultMode })
  expect([file('a.pdf'), file('setup.APK'), file('archive.apk.zip'), file('a.pdf', true)]).toEqual([
    ['share', 'download'],
    ['download'],
    ['share', 'download'],
    [],
  ])
  expect([hasApkExtension('.apk', 'apk.'), hasApkExtension('setup..apk')]).toEqual([false, true])
})
