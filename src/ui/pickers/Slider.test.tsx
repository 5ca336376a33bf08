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
