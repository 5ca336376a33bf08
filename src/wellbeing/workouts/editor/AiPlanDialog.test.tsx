/*
 * Mounts the dialog three times to check that the description and the edited proposal outlive an
 * unmount, and that both are gone after the proposal was applied.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { signInTo } from '@/core/session/testSession'
import { createTestServer } from '../../../../server/testServer'
import { AiPlanDialog } from './AiPlanDialog'

test('a wish for a course and the proposal are still there when the user comes back to the editor, until it is applied', async () => {
  await signInTo(createTestServer())
  const apply = vi.fn()
  const open = () => render(<AiPlanDialog open onClose={() => undefined} onApply={apply} />)
  const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }))

  const { unmount } = open()
  fireEvent.change(screen.getByLabelText('训练需求'), { target: { value: '10 分钟肩颈拉伸' } })
  press('生成草案')
  // Waits for the proposal to arrive. The changed title shows later that the user's edits are kept
  // too, not just the response.
  fireEvent.change(await screen.findByLabelText('课程名称'), { target: { value: '午休拉伸' } })
  fireEvent.click(screen.getAllByRole('checkbox')[0]!)
  // A deselected step keeps its checkbox, so this counts all proposed steps, and one fewer must be
  // applied.
  const count = screen.getAllByRole('checkbox').length
  unmount()

  const again = open()
  expect(screen.getByLabelText<HTMLInputElement>('训练需求').value).toBe('10 分钟肩颈拉伸')
  press('应用到课程')
  expect(apply).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ title: '午休拉伸' }))
  expect(apply.mock.calls[0]![0].steps).toHaveLength(count - 1)
  again.unmount()
  // Only a new mount shows whether the stored drafts were cleared.
  open()
  expect(screen.queryByLabelText('课程名称')).toBeNull()
  expect(screen.getByLabelText<HTMLInputElement>('训练需求').value).toBe('')
})
