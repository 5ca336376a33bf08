import { fireEvent, render, screen } from '@testing-library/react'
import { ignoreClickAfterSelection } from './ignoreClickAfterSelection'

test('selecting text in a card does not open it, but a click does', () => {
  const end = ignoreClickAfterSelection()
  const open = vi.fn()
  render(<div onClick={open}>傍晚去江边走了走</div>)
  const card = screen.getByText('傍晚去江边走了走')
  const press = (to: number) => {
    fireEvent.pointerDown(card, { clientX: 0 })
    if (to) fireEvent(card, new Event('selectstart', { bubbles: true }))
    fireEvent.click(card, { clientX: to, detail: 1 })
  }
  getSelection()!.selectAllChildren(card)
  press(60)
  expect(open).not.toHaveBeenCalled()
  press(3)
  press(0)
  expect(open).toHaveBeenCalledTimes(2)
  end()
})
