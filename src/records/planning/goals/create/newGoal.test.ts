import { changeNewGoal, type NewGoalForm } from './newGoal'

const form = { title: '', startDate: '2026-01-15', endDate: '2026-01-25' } as NewGoalForm

test.each([
  ['2026-01-20', '2026-01-25'],
  ['2026-03-28', '2026-04-07'],
])('a goal that begins on %s ends on %s', (startDate, endDate) => {
  expect(changeNewGoal(form, { startDate })).toMatchObject({ startDate, endDate })
})
