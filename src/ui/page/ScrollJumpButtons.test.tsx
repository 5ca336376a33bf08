/*
 * Drives `ScrollJumpButtons` with a detached list whose sizes and scroll position are set by hand,
 * and with fake timers. The first test follows the direction of scrolling and the hiding after a
 * pause, the second the way around a button underneath.
 */
import { act, fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { ScrollJumpButtons } from './ScrollJumpButtons'

it('offers a jump to the end towards which the user scrolls, until scrolling has stopped for a while', () => {
  vi.useFakeTimers()
  const list = Object.assign(document.createElement('div'), { scrollTop: 0 })
  // With these heights `scrollTop` can reach 5000 - 800 = 4200.
  Object.defineProperties(list, { scrollHeight: { value: 5000 }, clientHeight: { value: 800 } })
  render(<ScrollJumpButtons containerRef={{ current: list }} />)
  const shown = () => screen.queryAllByRole('button').map((button) => button.getAttribute('aria-label'))
  const scrollTo = (top: number) => {
    list.scrollTop = top
    fireEvent.scroll(list)
    return shown()
  }

  expect(shown()).toEqual([])
  expect(scrollTo(350)).toEqual(['滚动到底部'])
  // Only 200px are left below, so no jump is offered although the user scrolls down. The same
  // holds for 200px from the top further down.
  expect(scrollTo(4000)).toEqual([])
  expect(scrollTo(3000)).toEqual(['回到顶部'])
  expect(scrollTo(200)).toEqual([])
  expect(scrollTo(900)).toEqual(['滚动到底部'])
  act(() => void vi.advanceTimersByTime(2000))
  expect(shown()).toEqual([])
})

it('moves above a small button that it would cover, and stays there', () => {
  vi.useFakeTimers()
  const list = Object.assign(document.createElement('div'), { scrollTop: 0 })
  Object.defineProperties(list, { scrollHeight: { value: 5000 }, clientHeight: { value: 800 } })
  const covered = document.createElement('button')
  // This button spans 300 to 352 across and 670 to 706 down. The jump button is mocked at 334 to
  // 374 and 660 to 700, so the two overlap.
  covered.getBoundingClientRect = () => new DOMRect(300, 670, 52, 36)
  document.elementsFromPoint = (_, y) => (y > 666 && y < 710 ? [covered] : [])
  vi.spyOn(HTMLDivElement.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(334, 660, 40, 40))
  render(<ScrollJumpButtons containerRef={{ current: list }} mode="bottom" />)
  // The shift has to be the same after each scroll, instead of adding up or being reset. The
  // button also outlasts the pause here, and the last step scrolls up.
  for (const top of [350, 360, 350]) {
    list.scrollTop = top
    fireEvent.scroll(list)
    act(() => void vi.advanceTimersByTime(2000))
    expect(screen.getByRole('button', { name: '滚动到底部' }).getAttribute('style')).toContain('-32px')
  }
})
