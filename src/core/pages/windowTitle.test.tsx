import { overrideWindowTitle, setWindowTitle, windowTitle } from './windowTitle'

test.each([
  ['/', '', '岚汐记 - 随手一记，成长有迹'],
  ['/goals/', '', '行动 - 岚汐记'],
  ['/goals', '?seg=todos', '待办 - 岚汐记'],
  ['/profile/theme', '?seg=todos', '主题与排版 - 岚汐记'],
  ['/login', '', '登录 - 岚汐记'],
  ['/nowhere', '', '岚汐记 - 随手一记，成长有迹'],
])('%s%s is called "%s"', (path, query, title) => expect(windowTitle(path, query)).toBe(title))

test('without an override, the title is that of the page which is open by then', () => {
  setWindowTitle('待办')
  overrideWindowTitle('24:59')
  setWindowTitle('日记')
  expect(document.title).toBe('24:59')
  overrideWindowTitle()
  expect(document.title).toBe('日记')
})
