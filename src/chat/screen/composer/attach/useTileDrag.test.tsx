import { act, renderHook } from '@testing-library/react'
import type { PointerEvent } from 'react'
import { useTileDrag } from './useTileDrag'

test('a long press with a trembling finger still counts as a tap; dragging the tile away does not', () => {
  vi.useFakeTimers()
  const row = { current: document.createElement('div') }
  const { result } = renderHook(() => useTileDrag({ strip: row, count: 2, onMove: vi.fn() }))
  const restAndMove = (distance: number) => {
    const press = { isPrimary: true, button: 0, pointerType: 'touch', clientX: 50, currentTarget: row.current }
    act(() => result.current.handlePress(0)(press as unknown as PointerEvent<HTMLElement>))
    act(() => void vi.advanceTimersByTime(300))
    act(() => void window.dispatchEvent(new MouseEvent('pointermove', { clientX: 50 + distance })))
    act(() => void window.dispatchEvent(new MouseEvent('pointerup')))
    return result.current.wasDragged()
  }
  expect([restAndMove(6), restAndMove(30)]).toEqual([false, true])
})
