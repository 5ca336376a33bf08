import { fireEvent, render, screen } from '@testing-library/react'
import { SendButton } from './CapsuleButton'

test('a press on "stop" just after the reply has ended does not send the text; the next press does', () => {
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
