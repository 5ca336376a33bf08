/*
 * Checks when a card without an `openLabel` acts as a button. The handler is a mock, so its call
 * count shows which events opened the card.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { MessageCardShell } from './MessageCardShell'

test('a card handles its own clicks and keys, not the keys pressed on a button inside it', () => {
  const open = vi.fn()
  render(
    <MessageCardShell onClick={open}>
      <button>里面</button>
    </MessageCardShell>,
  )
  // The card and the button inside both have this role. The outer element comes first in document
  // order.
  const card = screen.getAllByRole('button')[0]!
  fireEvent.click(card)
  fireEvent.keyDown(card, { key: 'Enter' })
  fireEvent.keyDown(card, { key: ' ' })
  expect(open).toHaveBeenCalledTimes(3)
  // The event bubbles up to the card, but its target is the inner button, so the count stays at 3.
  fireEvent.keyDown(screen.getByText('里面'), { key: 'Enter' })
  expect(open).toHaveBeenCalledTimes(3)
})

// With both states set, the deleted text wins, yet `aria-busy` still follows `loading`.
test.each([
  { state: { loading: true }, text: '加载中...', busy: 'true' },
  { state: { deleted: true }, text: '内容已删除', busy: null },
  { state: { deleted: true, loading: true }, text: '内容已删除', busy: 'true' },
])('a card without its record cannot be opened: $state', ({ state, text, busy }) => {
  const open = vi.fn()
  const { container } = render(
    <MessageCardShell onClick={open} {...state}>
      里面
    </MessageCardShell>,
  )
  const card = container.firstElementChild!
  expect(card.textContent).toBe(text)
  expect(card.getAttribute('aria-busy')).toBe(busy)
  fireEvent.click(card)
  fireEvent.keyDown(card, { key: 'Enter' })
  expect(open).not.toHaveBeenCalled()
  expect(screen.queryByRole('button')).toBeNull()
})
