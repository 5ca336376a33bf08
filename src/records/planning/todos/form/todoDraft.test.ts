import type { Todo } from '@/services/TodosApi'
import { draftOf, updateDraftFromTodo, newDraft, readDraft, todoPatch } from './todoDraft'

const draft = newDraft({ title: ' 写日记 ', goalId: '', mode: 'pomodoro', time: null })
const todo = { title: '写日记', time: '20:30', endTime: '21:30', focusMode: 'pomodoro', pomodoroCount: 2 } as Todo

test('numbers that are missing or out of range are corrected when the form is submitted', () => {
  expect(readDraft({ ...draft, count: '500', focus: '' })).toMatchObject({
    title: '写日记',
    pomodoroCount: 20,
    pomodoroFocusMinutes: 25,
    estimatedSeconds: 20 * 30 * 60,
  })
})

test.each([
  ['1.5', '分', 90],
  ['90', '秒', 90],
  ['0', '分', undefined],
  ['-3', '分', undefined],
  ['abc', '分', undefined],
] as const)('an estimate of %s %s takes %s seconds', (estimate, unit, seconds) => {
  expect(readDraft({ ...draft, mode: 'countdown', estimate, unit }).estimatedSeconds).toBe(seconds)
  expect(readDraft({ ...draft, mode: 'stopwatch', estimate, unit }).estimatedSeconds).toBeUndefined()
})

test('an edited todo keeps its time and gets all timer fields of the form', () => {
  const patch = todoPatch(readDraft({ ...draftOf(todo), focus: '50' }))
  expect(patch).toMatchObject({ pomodoroFocusMinutes: 50, pomodoroBreakMinutes: 5, pomodoroCount: 2, goalId: null })
  expect(patch).not.toHaveProperty('time')
  expect(todoPatch(readDraft({ ...draftOf(todo), mode: 'stopwatch' }))).toMatchObject({
    focusMode: 'stopwatch',
    pomodoroMode: null,
    pomodoroCount: null,
    estimatedSeconds: null,
  })
})

test('a todo without a timer mode is edited with the mode that its row shows', () => {
  expect(draftOf({ ...todo, focusMode: null }).mode).toBe('stopwatch')
  expect(draftOf({ ...todo, focusMode: null, estimatedSeconds: 600 }).mode).toBe('countdown')
})

test('a draft takes over changes made elsewhere, except in fields that the user has edited', () => {
  const now = { ...todo, title: '写周记', pomodoroCount: 3 }
  expect(updateDraftFromTodo({ ...draftOf(todo), title: '写信' }, todo, now)).toMatchObject({
    title: '写信',
    count: '3',
  })
  expect(updateDraftFromTodo({ ...draftOf(todo), focus: '50' }, todo, now)).toMatchObject({
    title: '写周记',
    count: '2',
    focus: '50',
  })
})
