import { fireEvent, render, screen } from '@testing-library/react'
import { GoalsApi } from '@/services/GoalsApi'
import { CreateGoalPage } from './CreateGoalPage'

test('Enter goes on in a new goal, and only its button creates it', async () => {
  const create = vi.spyOn(GoalsApi, 'create').mockRejectedValue(new Error('500'))
  render(<CreateGoalPage />)
  const write = (label: string, text: string) => {
    const field = screen.getByLabelText(label)
    fireEvent.change(field, { target: { value: text } })
    fireEvent.keyDown(field, { key: 'Enter' })
  }
  write('目标标题', '学会摄影')
  expect(document.activeElement).toBe(screen.getByLabelText('目标描述'))
  write('关键成果 1', '拍十张')
  expect(document.activeElement).toBe(screen.getByLabelText('关键成果 2'))
  write('关键成果 1', '拍二十张')
  write('关键成果 2', '')
  expect(screen.queryByLabelText('关键成果 3')).toBeNull()
  expect(create).not.toHaveBeenCalled()
  fireEvent.click(screen.getByRole('button', { name: '创建目标' }))
  await vi.waitFor(() => expect(create).toHaveBeenCalledOnce())
})
