import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { useSwipePanelsRef } from './useSwipePanels'

function Panels({ onIndexChange }: { onIndexChange: (index: number) => void }) {
  const ref = useSwipePanelsRef({ index: 0, count: 2, onIndexChange })
  return (
    <div ref={ref}>
      <p>text</p>
      <div data-no-panel-swipe="">
        <p>map</p>
      </div>
    </div>
  )
}

const swipe = (target: Element, dx: number, dy = 0) => {
  const touch = (clientX: number, clientY: number) => ({ touches: [{ clientX, clientY }] })
  fireEvent.touchStart(target, touch(300, 300))
  const moved = fireEvent.touchMove(target, touch(300 + dx, 300 + dy))
  fireEvent.touchEnd(target, { touches: [] })
  return { isTaken: !moved }
}

it('handles horizontal swipes, and leaves all other touches to the page', () => {
  const onIndexChange = vi.fn()
  render(<Panels onIndexChange={onIndexChange} />)
  expect(swipe(screen.getByText('text'), -20, 200).isTaken).toBe(false)
  expect(swipe(screen.getByText('map'), -300).isTaken).toBe(false)
  expect(onIndexChange).not.toHaveBeenCalled()

  expect(swipe(screen.getByText('text'), -300).isTaken).toBe(true)
  expect(onIndexChange.mock.calls).toEqual([[1]])
})
