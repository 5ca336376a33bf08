import { formatDaysOfWeek, operationFields } from './operationFields'

test.each([
  [[1, 2, 3, 4, 5], '周一至周五'],
  [[6, 0], '周六、周日'],
  [[0, 1, 2], '周一、周二、周日'],
  [[1, 3, 5, 5, 9], '周一、周三、周五'],
  [[0, 1, 2, 3, 4, 5, 6], '每天'],
  [[], ''],
])('%j is shown as %s', (days, text) => expect(formatDaysOfWeek(days)).toBe(text))

const shown = (type: string, payload: Record<string, unknown>) =>
  operationFields({ type, payload }).map(({ label, value }) => `${label}：${value}`)

test('an operation shows the fields that matter to the user, with readable labels and values', () => {
  const payload = {
    id: 'a',
    months: [3, 1, 5],
    daysOfWeek: [],
    enabled: false,
    glass: true,
    content: '',
    ids: [],
    fileIds: [1, 'b'],
    sizeGb: 20,
    other: { a: 1 },
    revision: 'x',
    frequency: 'weekly',
  }
  expect(shown('update', payload)).toEqual([
    '记录 ID：a',
    '触发月份：1、3、5月',
    '每周触发日：（未指定）',
    '启用：已停用',
    '玻璃效果：是',
    '正文：（空）',
    '记录列表：无',
    '来源文件 ID：1、b',
    '磁盘规格（GiB）：20',
    'other：{\n  "a": 1\n}',
    '频率：每周',
  ])
  expect(shown('create_skill', { id: 's', name: '整理' })).toEqual(['Skill ID：s', '名称：整理'])
  expect(shown('submit_app_feedback', { type: 'bug' })).toEqual(['反馈类型：问题反馈'])
  expect(shown('export_app_webpage_html', { token: '秘密' })).toEqual([])
  expect([...shown('delete_habit', { habitId: 'a' }), ...shown('delete_goal', { goalId: 'a' })]).toEqual([])
})
