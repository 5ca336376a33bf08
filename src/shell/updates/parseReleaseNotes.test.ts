import { parseReleaseNotes } from './parseReleaseNotes'

test.each([
  ['- 【修复】 登录后闪退。', [['修复', '登录后闪退']]],
  ['【新增】表格（可导出）', [['新增', '表格（可导出）']]],
  ['【优化】列表(长)', [['优化', '列表(长)']]],
  [
    '优化：启动更快；[新增] 深色图标；\n\n• ',
    [
      [undefined, '优化：启动更快'],
      ['新增', '深色图标'],
    ],
  ],
  ['【修复】', []],
])('%s', (text, entries) => {
  expect(parseReleaseNotes(text).map((entry) => [entry.tag, entry.text])).toEqual(entries)
})
