import { enterNewGoal, newGoalOn } from './newGoal'

test.each([
  ['2026-01-20', '2026-01-25'],
  ['2026-03-28', '2026-04-07'],
])('a goal that begins on %s ends on %s', (startDate, endDate) => {
  const entered = enterNewGoal('2026-01-15', { endDate: '2026-01-25' }, { startDate })
  expect(newGoalOn('2026-01-16', entered)).toMatchObject({ startDate, endDate })
})

test('a form left open overnight starts on the new day, except for dates that the user has chosen', () => {
  const titled = enterNewGoal('2026-01-15', {}, { title: '学会摄影' })
  const chosen = enterNewGoal('2026-01-15', titled, { startDate: '2026-01-15' })
  const ended = enterNewGoal('2026-01-15', titled, { endDate: '2026-01-20' })
  expect([titled, chosen, ended].map((entered) => newGoalOn('2026-01-16', entered))).toMatchObject([
    { title: '学会摄影', startDate: '2026-01-16', endDate: '2026-04-16' },
    { startDate: '2026-01-15', endDate: '2026-04-15' },
    { startDate: '2026-01-16', endDate: '2026-01-20' },
  ])
})
