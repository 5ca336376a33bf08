import { act, fireEvent, renderHook } from '@testing-library/react'
import { closeTopOverlay } from '@/core/navigation/back'
import { useSelection } from './useSelection'

const open = (listed = ['a', 'b', 'c']) => {
  const hook = renderHook((props: { listed: string[] }) => useSelection(props.listed), { initialProps: { listed } })
  const now = () => hook.result.current
  return { ...hook, now, chosen: () => (now().isChoosing ? [...now().ids].join('') : undefined) }
}

test('records that failed stay selected, and records that have left the list do not', () => {
  const { now, chosen, rerender } = open()
  act(() => now().start('b'))
  act(() => now().toggle('a'))
  expect(chosen()).toBe('ba')
  act(() => now().toggle('b'))
  act(() => now().chooseAll())
  expect(chosen()).toBe('abc')
  rerender({ listed: ['b', 'c', 'd'] })
  expect(chosen()).toBe('bc')
  act(() => now().keep(['c']))
  expect(chosen()).toBe('c')
  act(() => now().keep([]))
  expect(chosen()).toBeUndefined()
})

test.each([
  ['Back', () => closeTopOverlay()],
  // `fireEvent` returns false for an event that was handled.
  ['Escape', () => !fireEvent.keyDown(document.body, { key: 'Escape' })],
])('%s ends the selection mode, and after that acts on the page again', (_, leave) => {
  const { now, chosen } = open()
  act(() => now().start())
  expect(chosen()).toBe('')
  let isTaken = false
  act(() => void (isTaken = leave()))
  expect([isTaken, chosen()]).toEqual([true, undefined])
  expect(leave()).toBe(false)
})
