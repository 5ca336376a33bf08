import { fireEvent, render, screen } from '@testing-library/react'
import { GoalEditor } from './GoalEditor'
import { GoalText } from './GoalText'
import type { OpenGoal } from './useGoalDetailScreen'

test('pinyin is not saved while its characters are being chosen', () => {
  vi.useFakeTimers()
  const editor = new GoalEditor('g1')
  const save = vi.spyOn(editor, 'type')
  const goal = { id: 'g1', title: '', keyResults: [] } as unknown as OpenGoal['goal']
  render(<GoalText screen={{ goal, editor, field: 'title' } as OpenGoal} field="title" label="标题" />)
  const field = screen.getByRole('textbox', { name: '标题' })
  fireEvent.input(field, { target: { value: 'pao bu' }, isComposing: true })
  expect(save).not.toHaveBeenCalled()
  fireEvent.compositionEnd(field, { target: { value: '跑步' } })
  expect(save).toHaveBeenCalledExactlyOnceWith('title', '跑步')
  vi.useRealTimers()
})
