import { act, fireEvent, render, screen, waitFor, within } from '@testing-library/react'
import { signInTo } from '@/core/session/testSession'
import { toLocalDateKey } from '@/core/text/dateTexts'
import { ScheduleTasksApi, type ScheduleTask } from '@/services/ScheduleTasksApi'
import { createTestServer } from '../../../server/testServer'
import { loadOwnersInBatches } from '../rows/loadOwnersInBatches'
import { ScheduledTaskRunsSheet } from './ScheduledTaskRunsSheet'
import { ScheduledTasksSheet } from './ScheduledTasksSheet'
import { isComplete, scheduleFormOf, scheduleRequestOf, toggle } from './scheduleForm'
import { describeRule, findNextRule } from './ScheduleSection'
import { formatScheduleTemplateLabel } from './scheduleTables'

const server = createTestServer()

beforeEach(async () => {
  await signInTo(server)
  window.history.replaceState(null, '', '/goals')
})
afterEach(() => {
  server.dispose()
  vi.restoreAllMocks()
})

const add = (title: string) => ScheduleTasksApi.create({ title, requirement: title, time: '21:00' })
const open = () => render(<ScheduledTasksSheet onClose={() => {}} />)

test.each([
  [{ frequency: 'weekly', time: '18:30', daysOfWeek: [5, 1, 3] }, '每周一、三、五 18:30'],
  [{ frequency: 'weekly', time: '20:00' }, '每天 20:00'],
  [{ frequency: 'monthly', time: '09:00', dayOfMonth: 15, months: [7, 1] }, '每半年15日 09:00'],
  [{ frequency: 'monthly', time: '09:00', months: [9, 3] }, '每年3、9月1日 09:00'],
])('%o reads %s', (schedule, label) => expect(formatScheduleTemplateLabel(schedule)).toBe(label))

test('only the fields of the chosen trigger type are sent', () => {
  const words = { title: ' 睡觉 ', requirement: '早点睡' }
  const weekly = { ...scheduleFormOf(words), frequency: 'weekly' }
  const sent = { title: '睡觉', requirement: '早点睡', triggerType: 'time', frequency: 'weekly', time: '09:00' }
  expect(scheduleRequestOf(weekly)).toEqual(sent)
  expect(scheduleRequestOf({ ...weekly, daysOfWeek: toggle(toggle([], 0), 1) })).toEqual({
    ...sent,
    daysOfWeek: [0, 1],
  })
  expect(scheduleRequestOf({ ...weekly, triggerType: 'event' })).toEqual({
    title: '睡觉',
    requirement: '早点睡',
    triggerType: 'event',
    triggerConfig: { eventType: 'todo.completed', cooldownMinutes: 60 },
  })
  const monthly = (dayOfMonth: string) => ({ ...weekly, frequency: 'monthly', dayOfMonth })
  expect(scheduleRequestOf(monthly('１２')).dayOfMonth).toBe(12)
  expect(['45', '0', '', '1.5', '31'].map((day) => isComplete(monthly(day)))).toEqual([
    false,
    false,
    false,
    false,
    true,
  ])
})

test('the task that runs next is found, and its time is shown only once', () => {
  const rule = (time: string, changes: Partial<ScheduleTask> = {}): ScheduleTask => {
    const at = new Date()
    at.setHours(Number(time.slice(0, 2)), 0, 0, 0)
    return {
      id: time,
      title: time,
      enabled: true,
      scheduleText: `每天 ${time}`,
      nextRunAt: at.toISOString(),
      ...changes,
    }
  }
  const rules = [rule('09:00'), rule('08:00'), rule('07:00', { enabled: false }), rule('21:00')]
  expect(findNextRule(rules)?.id).toBe('08:00')
  expect(rules.map((rule) => describeRule(rule, toLocalDateKey()))).toEqual([
    '今天 09:00 · 每天',
    '今天 08:00 · 每天',
    '已暂停 · 每天 07:00',
    '今天 21:00 · 每天',
  ])
})

test('items are loaded four at a time, and one that fails keeps its earlier data', async () => {
  const owners = Array.from({ length: 9 }, (_, at) => ({ id: String(at) }))
  let running = 0
  let most = 0
  const load = async ({ id }: { id: string }) => {
    most = Math.max(most, (running += 1))
    await Promise.resolve()
    running -= 1
    if (id === '5') throw new Error('no')
    return { id, text: 'new' }
  }
  const answer = await loadOwnersInBatches({ owners, previous: [{ id: '5', text: 'old' }], load })
  expect([most, answer.isIncomplete, answer.items.map(({ text }) => text)]).toEqual([
    4,
    true,
    ['new', 'new', 'new', 'new', 'new', 'old', 'new', 'new', 'new'],
  ])
})

test('when two switches are tapped quickly, only the first one changes', async () => {
  await add('甲')
  await add('乙')
  open()
  const switches = await screen.findAllByRole('switch', { name: '停用任务' })
  act(() => switches.forEach((each) => each.click()))
  const paused = await screen.findByRole('region', { name: '已暂停' })
  within(paused).getByText('乙', { selector: 'h3' })
  const { tasks } = await ScheduleTasksApi.list()
  expect(tasks.map(({ title, enabled }) => [title, enabled])).toEqual([
    ['乙', false],
    ['甲', true],
  ])
})

test('a template only fills the form, a failed save keeps it, and at the limit only editing works', async () => {
  for (let at = 1; at <= 9; at++) await add(`第 ${at} 个`)
  open()
  fireEvent.click(await screen.findByRole('button', { name: /晨间三件事/ }))
  expect((await ScheduleTasksApi.list()).tasks).toHaveLength(9)
  const field = screen.getByLabelText<HTMLTextAreaElement>(/需求原文/)
  fireEvent.change(field, { target: { value: '我自己的话' } })
  server.fail({ path: '/schedule-tasks', method: 'POST', status: 500 })
  fireEvent.click(screen.getByRole('button', { name: '创建任务' }))
  await waitFor(() => expect(screen.getByRole<HTMLButtonElement>('button', { name: '创建任务' }).disabled).toBe(false))
  expect(field.value).toBe('我自己的话')
  server.dispose()
  fireEvent.click(screen.getByRole('button', { name: '创建任务' }))
  await waitFor(() => expect(screen.queryByLabelText(/需求原文/)).toBeNull())
  await screen.findByText('还可创建 0 个')
  fireEvent.click(screen.getByRole('button', { name: /晨间三件事/ }))
  expect(screen.queryByLabelText(/需求原文/)).toBeNull()
  fireEvent.click(screen.getAllByRole('button', { name: '编辑' })[0]!)
  expect(screen.getByLabelText<HTMLTextAreaElement>(/需求原文/).value).toBe('我自己的话')
})

test('a URL highlights a task that is not cached yet and opens its runs; then its parameters are removed', async () => {
  await add('旧的')
  const { unmount } = open()
  await screen.findByRole('article', { name: '旧的' })
  unmount()
  const response = await server.fetch('/api/schedule-tasks', {
    method: 'POST',
    headers: { Authorization: `Bearer ${localStorage.getItem('token')}` },
    body: JSON.stringify({ title: '新的', requirement: '新的', time: '21:00' }),
  })
  const { id } = (await response.json()) as ScheduleTask
  window.history.replaceState(null, '', `/goals?seg=tasks&taskview=scheduled&taskId=${id}&runs=1`)
  open()
  await screen.findByText('暂无执行记录')
  expect(document.querySelector(`[data-schedule-task-id="${id}"]`)?.className).toContain('ring-2')
  expect(window.location.search).toBe('?seg=tasks&taskview=scheduled')
})

test('the runs of a scheduled task are shown without markdown marks', async () => {
  const run = { id: 'r', status: 'success', createdAt: new Date().toISOString(), content: '## 待办\n\n- **买花**' }
  vi.spyOn(ScheduleTasksApi, 'getRuns').mockResolvedValue([run as never])
  render(<ScheduledTaskRunsSheet task={{ id: 't', title: '早报' }} onClose={() => {}} />)
  expect((await screen.findByText(/买花/)).textContent).toBe('待办\n买花')
})
