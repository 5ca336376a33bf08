import { fireEvent, render, screen } from '@testing-library/react'
import { SendButton } from './CapsuleButton'

test('a press that was meant to stop the reply, and comes as it ends, sends nothing; the next one does', () => {
  const now = vi.spyOn(performance, 'now').mockReturnValue(1_000)
  const send = vi.fn()
  const { rerender } = render(<SendButton isLoading isBlocked={false} />)
  rerender(<SendButton isLoading={false} isBlocked={false} onClick={send} />)
  fireEvent.click(screen.getByRole('button'))
  expect(send).not.toHaveBeenCalled()
  now.mockReturnValue(1_310)
  fireEvent.click(screen.getByRole('button'))
  expect(send).toHaveBeenCalledOnce()
})
