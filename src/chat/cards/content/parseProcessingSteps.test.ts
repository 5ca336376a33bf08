import { distinctSteps, parseProcessingSteps } from './parseProcessingSteps'

test('only the steps with a text meant for users are shown', () => {
  const text = [
    '• 太早',
    '查询今日待办',
    '• 写周报',
    '• 买菜',
    '创建日记\r',
    '调用 create_todo 工具',
    '创建 create_todo',
    '已读取 system prompt',
    '创建日记',
    '随便说说',
  ].join('\n')
  const steps = parseProcessingSteps(text)
  expect(steps).toHaveLength(3)
  expect(distinctSteps(steps)).toEqual([
    { summary: '查询今日待办', titles: ['写周报', '买菜'] },
    { summary: '创建日记', titles: [] },
  ])
})
