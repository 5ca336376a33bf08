import { forgetQuickTasks, readQuickTasks, removeQuickTask, saveQuickTask } from './quickTasks'

beforeEach(() => {
  localStorage.clear()
  localStorage.setItem('userId', 'ann')
})

test('a task has one quick task: saving again changes it, and an empty request is refused', () => {
  const first = saveQuickTask({ rootJobId: 'a', title: ' ', prompt: '查套餐' })
  expect(first?.title).toBe('快捷任务')
  expect(saveQuickTask({ rootJobId: 'a', title: '套餐', prompt: '再查一次' })?.id).toBe(first?.id)
  expect(saveQuickTask({ rootJobId: 'a', title: '套餐', prompt: '  ' })).toBeUndefined()
  expect(readQuickTasks()).toMatchObject([{ title: '套餐', prompt: '再查一次', createdAt: first?.createdAt }])
})

test('when there are too many quick tasks, the oldest is removed', () => {
  for (let at = 0; at <= 50; at++) saveQuickTask({ rootJobId: `${at}`, title: '', prompt: '查' })
  const ids = readQuickTasks().map(({ rootJobId }) => rootJobId)
  expect([ids.length, ids[0], ids.at(-1)]).toEqual([50, '50', '1'])
})

test('quick tasks are visible only to their user, until that user signs out', () => {
  saveQuickTask({ rootJobId: 'a', title: '', prompt: '查' })
  localStorage.setItem('userId', 'bo')
  expect(readQuickTasks()).toEqual([])
  localStorage.setItem('userId', 'ann')
  expect(readQuickTasks()).toHaveLength(1)
  forgetQuickTasks('ann')
  expect(readQuickTasks()).toEqual([])
})

test('damaged entries are skipped, and deleting a task removes its quick task', () => {
  const whole = { id: '1', rootJobId: 'a', prompt: '查', createdAt: 5 }
  localStorage.setItem(
    'velmorine:remote-job-quick-tasks:v1:ann',
    JSON.stringify([null, { id: '2', prompt: '查' }, whole]),
  )
  expect(readQuickTasks()).toEqual([{ ...whole, title: '快捷任务', updatedAt: 5 }])
  removeQuickTask({ rootJobId: 'a' })
  expect(readQuickTasks()).toEqual([])
})
