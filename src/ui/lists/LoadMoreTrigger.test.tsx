import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { LoadMoreTrigger } from './LoadMoreTrigger'

it('loads further pages while they bring rows, and waits for the user after two that bring none', () => {
  vi.stubGlobal('IntersectionObserver', undefined)
  const depth = vi.spyOn(Element.prototype, 'getBoundingClientRect')
  const rows = (count: number) => depth.mockReturnValue({ top: count * 50 } as DOMRect)
  const onReached = vi.fn()
  const marker = (isLoading: boolean) => <LoadMoreTrigger hasMore isLoading={isLoading} onReached={onReached} />
  rows(3)
  const { rerender } = render(marker(false))
  const finishPage = () => {
    rerender(marker(true))
    rerender(marker(false))
  }
  rows(6)
  finishPage()
  expect(onReached).toHaveBeenCalledTimes(2)
  finishPage()
  finishPage()
  finishPage()
  expect(onReached).toHaveBeenCalledTimes(3)
  fireEvent.click(screen.getByRole('button', { name: '加载更多' }))
  expect(onReached).toHaveBeenCalledTimes(4)
})
