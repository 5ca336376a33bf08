import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { PinKeypad } from './PinKeypad'

test('a digit is entered on touchend, and not again by a click', () => {
  const onChange = vi.fn()
  render(<PinKeypad value="1" onChange={onChange} />)
  const mayClick = fireEvent.touchEnd(screen.getByRole('button', { name: '数字 2' }))
  expect([mayClick, onChange.mock.calls]).toEqual([false, [['12']]])
})
