import { fireEvent, render, screen } from '@testing-library/react'
import { Input } from './Input'
import { Label } from './Label'
import { Switch } from './Switch'
import { TagChip } from './TagChip'
import { Textarea } from './Textarea'

test.each([Input, Textarea])('Enter that takes a candidate of the input method sends nothing', (Field) => {
  const onKeyDown = vi.fn()
  render(<Field onKeyDown={onKeyDown} />)
  const field = screen.getByRole('textbox')
  fireEvent.keyDown(field, { key: 'Enter', isComposing: true })
  fireEvent.keyDown(field, { key: 'Enter', keyCode: 229 })
  expect(onKeyDown).not.toHaveBeenCalled()
  fireEvent.keyDown(field, { key: 'Enter', keyCode: 13 })
  expect(onKeyDown).toHaveBeenCalledTimes(1)
})

test('a switch shows what it is told, whatever is pressed', () => {
  const onCheckedChange = vi.fn()
  const { rerender } = render(<Switch checked onCheckedChange={onCheckedChange} aria-label="提醒" />)
  const control = screen.getByRole('switch', { name: '提醒' })
  fireEvent.click(control)
  expect(onCheckedChange.mock.calls).toEqual([[false]])
  expect(control.getAttribute('aria-checked')).toBe('true')
  rerender(<Switch checked disabled onCheckedChange={onCheckedChange} aria-label="提醒" />)
  fireEvent.click(control)
  expect(onCheckedChange).toHaveBeenCalledTimes(1)
})

test('a double click selects no text of a label, but that of the field inside', () => {
  render(
    <Label>
      名字
      <input />
    </Label>,
  )
  expect(fireEvent.mouseDown(screen.getByText('名字'), { detail: 2 })).toBe(false)
  expect(fireEvent.mouseDown(screen.getByRole('textbox'), { detail: 2 })).toBe(true)
})

test('a tag leads to everything that has it, without opening the card around it', () => {
  const openCard = vi.fn()
  render(
    <div onClick={openCard}>
      <TagChip name="周末 散步&" />
    </div>,
  )
  fireEvent.click(screen.getByText('#周末 散步&'))
  expect(window.location.pathname + window.location.search).toBe(
    '/search?tag=%E5%91%A8%E6%9C%AB%20%E6%95%A3%E6%AD%A5%26',
  )
  expect(openCard).not.toHaveBeenCalled()
})
