import { act, fireEvent, render, screen, within } from '@testing-library/react'
import { runBackInterceptors } from '@/core/base/BackInterceptorStack'
import { DatePickerField } from './DatePicker'
import { TimePickerField, TimeWheelSheet } from './TimePicker'

const onChange = vi.fn()
const press = (name: string | RegExp) => fireEvent.click(screen.getByRole('button', { name }))
const wheel = (name: string) => screen.getByRole('listbox', { name })
const chosen = () => screen.getAllByRole('option', { selected: true }).map((option) => option.textContent)
const isActive = (name: RegExp) => screen.getByRole('button', { name }).getAttribute('aria-pressed') === 'true'

beforeEach(() => void onChange.mockClear())

test.each([
  ['', '09:00'],
  ['7', '09:00'],
  ['ab:cd', '09:00'],
  ['9:xx', '09:00'],
  ['7:5', '07:05'],
  ['25:99', '23:59'],
])('the time "%s" opens at %s', (value, time) => {
  render(<TimeWheelSheet open onOpenChange={onChange} value={value} onConfirm={onChange} />)
  expect(chosen().join(':')).toBe(time)
})

test('a time is chosen by chip or wheel, and leaves the sheet only by confirming', () => {
  render(<TimePickerField value=" 08:30 " onChange={onChange} title="提醒时间" />)
  press('提醒时间')
  expect(chosen()).toEqual(['08', '30'])
  press(/中午/)
  expect(chosen()).toEqual(['12', '00'])
  expect(isActive(/中午/)).toBe(true)
  fireEvent.keyDown(wheel('分钟'), { key: 'ArrowDown' })
  expect(chosen()).toEqual(['12', '01'])
  expect(isActive(/中午/)).toBe(false)
  act(() => void runBackInterceptors())
  expect(onChange).not.toHaveBeenCalled()

  press('提醒时间')
  expect(chosen()).toEqual(['08', '30'])
  fireEvent.click(within(wheel('小时')).getByText('21'))
  press('确定')
  expect(onChange.mock.calls).toEqual([['21:30']])
  expect(screen.queryByRole('dialog')).toBeNull()
})

test('what passes while a wheel glides by itself is not chosen; what the finger turns is', () => {
  vi.stubGlobal('requestAnimationFrame', (draw: () => void) => (draw(), 0))
  render(<TimeWheelSheet open onOpenChange={onChange} value="08:30" onConfirm={onChange} />)
  const hours = wheel('小时')
  let position = hours.scrollTop
  expect(position).toBe(44 * 8)
  // A browser glides: the new position is not reached at once.
  Object.defineProperty(hours, 'scrollTop', { get: () => position, set() {} })
  const scrollTo = (row: number) => {
    position = 44 * row
    fireEvent.scroll(hours)
  }
  press(/睡前/)
  scrollTo(12)
  expect(chosen()).toEqual(['22', '00'])
  scrollTo(22)
  scrollTo(20.4)
  expect(chosen()).toEqual(['20', '00'])
  press(/早晨/)
  fireEvent.pointerDown(hours)
  scrollTo(15)
  expect(chosen()).toEqual(['15', '00'])
})

test('a date keeps to its month when another month is turned to, and can be cleared', () => {
  const field = (value: string) => (
    <DatePickerField
      value={value}
      onChange={onChange}
      title="开始日期"
      minDate="2024-01-01"
      maxDate="2024-12-31"
      allowClear
    />
  )
  const { rerender } = render(field('2024-03-31'))
  expect(screen.getByRole('button').textContent).toBe('2024年3月31日')
  press('开始日期')
  // Today lies outside of the bounds.
  expect(screen.queryByRole('button', { name: '今天' })).toBeNull()
  fireEvent.click(within(wheel('月')).getByText('02'))
  expect(screen.getByText('2024年2月29日').nextElementSibling!.textContent).toBe('周四')
  press('确定')
  expect(onChange).toHaveBeenLastCalledWith('2024-02-29')

  press('开始日期')
  press('清除')
  expect(onChange).toHaveBeenLastCalledWith('')
  rerender(field('明天'))
  expect(screen.getByRole('button').textContent).toBe('明天')
  rerender(field(''))
  expect(screen.getByRole('button').textContent).toBe('选择日期')
})
