import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { Card } from './Card'

it('a click anywhere on a card opens it, except on its own buttons', () => {
  const open = vi.fn()
  const tick = vi.fn()
  render(
    <Card onClick={open}>
      <p>跑步</p>
      <button onClick={tick}>完成</button>
    </Card>,
  )
  fireEvent.click(screen.getByRole('button', { name: '完成' }))
  expect([tick.mock.calls.length, open.mock.calls.length]).toEqual([1, 0])
  fireEvent.click(screen.getByText('跑步'))
  fireEvent.click(screen.getByRole('button', { name: /跑步/ }))
  expect(open).toHaveBeenCalledTimes(2)
})
