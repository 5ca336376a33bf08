import { resolveAppLink, unwrapCodeAppLinks, wrapAppPathMentions } from './appLinks'

test.each([
  ['/goals?seg=todos', { href: '/goals?seg=todos', label: '待办' }],
  ['/profile/theme?themeId=t1', { href: '/profile/theme?themeId=t1', label: '打开主题预览' }],
  ['/chat?sessionId=diary:1', { href: '/?sessionId=diary%3A1', label: '打开页面' }],
  ['/?sessionId=s1', { href: '/?sessionId=s1', label: '打开页面' }],
  ['/?adminAssistant=today', { href: '/?adminAssistant=today', label: '今日活跃用户' }],
  ['/', undefined],
  ['/?x=1', undefined],
  ['/login', undefined],
  ['//evil.example', undefined],
  ['/\\evil.example', undefined],
  ['/p/[plugin]/[[...slug]]', undefined],
  ['/constructor', undefined],
])('%s', (path, target) => {
  expect(resolveAppLink(path)).toEqual(target)
})

test.each([
  ['去 /goals?seg=todos，看看', '去 `/goals?seg=todos`，看看'],
  ['/login', '/login'],
  ['`/goals` [x](/goals) https://a.cn/goals', '`/goals` [x](/goals) https://a.cn/goals'],
  ['a/goals', 'a/goals'],
  ['```\n/goals\n```', '```\n/goals\n```'],
])('%j', (text, marked) => {
  expect(wrapAppPathMentions(text)).toBe(marked)
})

test('a path at the end of a growing text is not marked yet', () => {
  expect(wrapAppPathMentions('看 /goals', true)).toBe('看 /goals')
  expect(wrapAppPathMentions('看 /goals 吧', true)).toBe('看 `/goals` 吧')
})

test('a link to a page that was written as code becomes a link', () => {
  expect(unwrapCodeAppLinks('`[目标](/goals)` `[甲](/nowhere)`')).toBe('[目标](/goals) `[甲](/nowhere)`')
})
