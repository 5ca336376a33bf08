import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, it } from 'vitest'
import { Slider } from './Slider'

function Volume() {
  const [value, setValue] = useState(40)
  return <Slider labels={['volume']} value={value} onChange={([next = 0]) => setValue(next)} />
}

it.each([
  ['ArrowRight', '41'],
  ['ArrowDown', '39'],
  ['PageUp', '50'],
  ['Home', '0'],
  ['End', '100'],
])('%s moves the value to %s', (key, value) => {
  render(<Volume />)
  const thumb = screen.getByRole('slider', { name: 'volume' })
  fireEvent.keyDown(thumb, { key })
  expect(thumb.getAttribute('aria-valuenow')).toBe(value)
})

it.each([
  ['diagonally and then scrolls the page', 30, 60, fireEvent.pointerCancel],
  ['sideways first and then scrolls the page', 60, 12, fireEvent.pointerCancel],
  ['down inside a sheet', 20, 60, fireEvent.pointerUp],
])('a finger that moves %s does not change the value', (_, clientX, clientY, end) => {
  render(<Volume />)
  const thumb = screen.getByRole('slider', { name: 'volume' })
  const slider = Object.assign(thumb.parentElement!, { setPointerCapture: () => undefined })
  fireEvent.pointerDown(slider, { pointerType: 'touch', clientX: 20, clientY: 10 })
  fireEvent.pointerMove(slider, { pointerType: 'touch', clientX, clientY })
  end(slider, { pointerType: 'touch', clientX, clientY })
  expect(thumb.getAttribute('aria-valuenow')).toBe('40')
})
