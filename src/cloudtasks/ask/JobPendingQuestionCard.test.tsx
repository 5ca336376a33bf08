import { fireEvent, render, screen } from '@testing-library/react'
import { JobPendingQuestionCard } from './JobPendingQuestionCard'

test('answers can be sent again after a failure, but not while they are being sent', () => {
  const onOpen = vi.fn()
  const { rerender } = render(<JobPendingQuestionCard count={2} error="网络断了" onOpen={onOpen} />)
  fireEvent.click(screen.getByRole('button', { name: '重新提交' }))
  expect(screen.getByText('网络断了')).toBeTruthy()
  rerender(<JobPendingQuestionCard count={2} isSubmitting onOpen={onOpen} />)
  fireEvent.click(screen.getByRole('button', { name: '去确认' }))
  expect(onOpen).toHaveBeenCalledOnce()
})
