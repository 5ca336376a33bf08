import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, it, vi } from 'vitest'
import { Button } from './Button'
import { Input } from './Input'
import { Label } from './Label'
import { NumberField } from './NumberField'
import { Switch } from './Switch'
import { TagChip } from './TagChip'
import { Textarea } from './Textarea'

it('a switch shows its `checked` prop, and a click only reports the opposite state', () => {
  const onCheckedChange = vi.fn()
  const { rerender } = render(<Switch checked onCheckedChange={onCheckedChange} />)
  fireEvent.click(screen.getByRole('switch'))
  expect(onCheckedChange.mock.calls).toEqual([[false]])
  expect(screen.getByRole('switch', { checked: true })).toBeTruthy()
  rerender(<Switch checked disabled onCheckedChange={onCheckedChange} />)
  fireEvent.click(screen.getByRole('switch'))
  expect(onCheckedChange).toHaveBeenCalledOnce()
})

it.each([Input, Textarea])('Enter that accepts a candidate of the input method does not send the text', (Field) => {
  const send = vi.fn()
  render(<Field onKeyDown={({ key }) => key === 'Enter' && send()} />)
  const field = screen.getByRole('textbox')
  fireEvent.keyDown(field, { key: 'Enter', isComposing: true })
  // In Safari, `isComposing` is false for this key. Only the key code 229 shows that the input method handles it.
  fireEvent.keyDown(field, { key: 'Enter', keyCode: 229 })
  expect(send).not.toHaveBeenCalled()
  fireEvent.keyDown(field, { key: 'Enter', keyCode: 13 })
  expect(send).toHaveBeenCalledOnce()
})

it('the first focus puts the caret behind the text, later ones leave it where the user has put it', () => {
  render(<Textarea defaultValue="买胶卷" />)
  const field = screen.getByRole<HTMLTextAreaElement>('textbox')
  field.setSelectionRange(0, 0)
  field.focus()
  expect(field.selectionStart).toBe(3)
  field.setSelectionRange(0, 0)
  field.blur()
  field.focus()
  expect(field.selectionStart).toBe(0)
})

it.each([
  ['1９23', 2, '1923', 2],
  ['1a23', 2, '123', 1],
])('digits typed into the middle of a number leave the caret there: %s', (value, selectionStart, text, caret) => {
  const Price = () => {
    const [price, setPrice] = useState('123')
    return <NumberField isDigits value={price} onChange={setPrice} />
  }
  render(<Price />)
  const field = screen.getByRole<HTMLInputElement>('textbox')
  fireEvent.change(field, { target: { value, selectionStart, selectionEnd: selectionStart } })
  expect([field.value, field.selectionStart]).toEqual([text, caret])
})

it('a double click selects text in a field, but none in its caption', () => {
  render(
    <Label>
      caption <Input />
    </Label>,
  )
  const isAllowed = (element: Element, detail: number) => fireEvent.mouseDown(element, { detail })
  expect(isAllowed(screen.getByText('caption'), 1)).toBe(true)
  expect(isAllowed(screen.getByText('caption'), 2)).toBe(false)
  expect(isAllowed(screen.getByRole('textbox'), 2)).toBe(true)
})

it('a busy button takes no second press', () => {
  const onClick = vi.fn()
  render(
    <Button busy onClick={onClick}>
      save
    </Button>,
  )
  fireEvent.click(screen.getByRole('button'))
  expect(onClick).not.toHaveBeenCalled()
})

it('a click on a tag opens the search for it, and not the card around it', () => {
  const openCard = vi.fn()
  render(
    <div onClick={openCard}>
      <TagChip name="周末 散步&" />
    </div>,
  )
  fireEvent.click(screen.getByText('#周末 散步&'))
  const { pathname, search } = window.location
  expect(pathname + search).toBe('/search?q=%E5%91%A8%E6%9C%AB%20%E6%95%A3%E6%AD%A5%26')
  expect(openCard).not.toHaveBeenCalled()
})
