import { act, fireEvent, render, screen, within } from '@testing-library/react'
import { useState } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { runBackInterceptors } from '@/core/navigation/BackInterceptorStack'
import { DatePickerField } from './DatePicker'
import { TimePickerField } from './TimePicker'

const onChange = vi.fn()
beforeEach(() => void onChange.mockReset())

function TimeField({ initial }: { initial: string }) {
  const [time, setTime] = useState(initial)
  const change = (next: string) => {
    onChange(next)
    setTime(next)
  }
  return <TimePickerField value={time} onChange={change} ariaLabel="field" />
}

const open = (name: string) => fireEvent.click(screen.getByRole('button', { name }))
const press = (name: string | RegExp) =>
  fireEvent.click(within(screen.getByRole('dialog')).getByRole('button', { name }))
/** The selected rows of the wheels. */
const chosen = () => screen.getAllByRole('option', { selected: true }).map((row) => row.textContent)
const rowsOf = (wheel: string) =>
  within(screen.getByRole('listbox', { name: wheel }))
    .getAllByRole('option')
    .map((row) => row.textContent)
const turnTo = (wheel: string, row: string) =>
  fireEvent.click(within(screen.getByRole('listbox', { name: wheel })).getByRole('option', { name: row }))

it.each([
  ['', '09:00'],
  ['7', '09:00'],
  ['ab:cd', '09:00'],
  ['9:xx', '09:00'],
  ['7:5', '07:05'],
  ['25:99', '23:59'],
  [' 08:30 ', '08:30'],
])('the time "%s" opens at %s', (value, expected) => {
  render(<TimeField initial={value} />)
  open('field')
  expect(chosen().join(':')).toBe(expected)
  press('确定')
  expect(onChange.mock.calls).toEqual([[expected]])
  expect(screen.queryByRole('dialog')).toBeNull()
})

it('a time is only reported once the user has confirmed it', () => {
  render(<TimeField initial="08:30" />)
  open('field')
  press('中午 12:00')
  expect(chosen()).toEqual(['12', '00'])
  expect(screen.getByRole('button', { pressed: true }).textContent).toBe('中午 12:00')
  turnTo('分钟', '01')
  expect(screen.queryByRole('button', { pressed: true })).toBeNull()
  act(() => void runBackInterceptors())
  expect(screen.queryByRole('dialog')).toBeNull()
  expect(onChange).not.toHaveBeenCalled()
  open('field')
  expect(chosen()).toEqual(['08', '30'])
})

it('a wheel can be used by keyboard alone, and stops at its ends', () => {
  render(<TimeField initial="22:30" />)
  open('field')
  const hours = screen.getByRole('listbox', { name: '小时' })
  const keys = ['ArrowDown', 'ArrowDown', 'PageUp']
  for (const key of keys) fireEvent.keyDown(hours, { key })
  expect(chosen()).toEqual(['18', '30'])
  fireEvent.keyDown(hours, { key: 'Home' })
  fireEvent.keyDown(hours, { key: 'ArrowUp' })
  expect(chosen()).toEqual(['00', '30'])
})

it('scrolling a wheel selects the row in its middle, once per frame', () => {
  const frames: FrameRequestCallback[] = []
  render(<TimeField initial="08:30" />)
  open('field')
  const hours = screen.getByRole('listbox', { name: '小时' })
  expect(hours.scrollTop).toBe(8 * 44)
  vi.stubGlobal('requestAnimationFrame', (callback: FrameRequestCallback) => frames.push(callback))
  vi.stubGlobal('cancelAnimationFrame', (id: number) => void (frames[id - 1] = () => undefined))
  fireEvent.pointerDown(hours)
  for (const position of [400, 430, 10 * 44 + 20]) {
    hours.scrollTop = position
    fireEvent.scroll(hours)
  }
  expect(chosen()).toEqual(['08', '30'])
  act(() => frames.forEach((callback) => callback(0)))
  expect(chosen()).toEqual(['10', '30'])
  expect(hours.scrollTop).toBe(10 * 44 + 20)
})

const renderDate = (props: Partial<Parameters<typeof DatePickerField>[0]>) =>
  render(<DatePickerField value="" onChange={onChange} ariaLabel="field" {...props} />)

it('the wheels offer and select only days within the bounds', () => {
  renderDate({ value: '2023-12-01', minDate: '2024-01-15', maxDate: '2024-03-10' })
  open('field')
  expect(chosen()).toEqual(['2024', '03', '01'])
  expect(rowsOf('日')).toHaveLength(10)
  expect(screen.queryByRole('button', { name: '今天' })).toBeNull()
  turnTo('月', '01')
  expect(chosen()).toEqual(['2024', '01', '15'])
  expect(rowsOf('日')[0]).toBe('15')
  turnTo('日', '31')
  turnTo('月', '02')
  expect(screen.getByText('2024年2月29日')).toBeTruthy()
  expect(screen.getByText('周四')).toBeTruthy()
  press('确定')
  expect(onChange.mock.calls).toEqual([['2024-02-29']])
})

it('offers yesterday, today and tomorrow as far as they are allowed', () => {
  vi.useFakeTimers({ now: new Date(2025, 2, 1, 12) })
  renderDate({ value: 'tomorrow', maxDate: '2025-03-01' })
  expect(screen.getByText('tomorrow')).toBeTruthy()
  open('field')
  expect(chosen()).toEqual(['2025', '03', '01'])
  expect(screen.queryByRole('button', { name: '明天' })).toBeNull()
  press('昨天')
  press('确定')
  expect(onChange.mock.calls).toEqual([['2025-02-28']])
  vi.useRealTimers()
})

it('clears a date only where that is allowed', () => {
  const { unmount } = renderDate({ value: '2024-02-29' })
  open('field')
  expect(screen.queryByRole('button', { name: '清除' })).toBeNull()
  unmount()
  renderDate({ value: '2024-02-29', allowClear: true })
  open('field')
  press('清除')
  expect(onChange.mock.calls).toEqual([['']])
  expect(screen.queryByRole('dialog')).toBeNull()
})

it('rows that pass the middle while a wheel scrolls by itself are not selected', () => {
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => (draw(), 0))
  render(<TimeField initial="08:30" />)
  open('field')
  const hours = screen.getByRole('listbox', { name: '小时' })
  let position = hours.scrollTop
  // Simulates smooth scrolling: the wheel doesn't reach its new position at once.
  Object.defineProperty(hours, 'scrollTop', { get: () => position, set() {} })
  const passRow = (row: number) => {
    position = 44 * row
    fireEvent.scroll(hours)
  }
  press('睡前 22:00')
  passRow(12)
  expect(chosen()).toEqual(['22', '00'])
  passRow(22)
  passRow(20)
  expect(chosen()).toEqual(['20', '00'])
})

it.each([
  ['2025-03-07', '2025年3月7日'],
  ['tomorrow', 'tomorrow'],
  ['', '选择日期'],
])('the field shows the date "%s" as %s', (value, text) => {
  renderDate({ value })
  expect(screen.getByRole('button', { name: 'field' }).textContent).toBe(text)
})
