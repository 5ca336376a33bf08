import { act, render, screen } from '@testing-library/react'
import { WhenNear } from './WhenNear'

test('far from the view it keeps its height; a page out of sight keeps what is drawn', () => {
  let see: (isIntersecting: boolean) => void = () => undefined
  class Observer {
    constructor(report: (entries: { isIntersecting: boolean }[]) => void) {
      see = (isIntersecting) => act(() => report([{ isIntersecting }]))
    }
    observe() {}
    disconnect() {}
  }
  vi.stubGlobal('IntersectionObserver', Observer)
  const size = { width: 300, height: 0 }
  vi.spyOn(HTMLElement.prototype, 'offsetWidth', 'get').mockImplementation(() => size.width)
  vi.spyOn(HTMLElement.prototype, 'offsetHeight', 'get').mockImplementation(() => size.height)
  const { container } = render(<WhenNear expectedShape={2}>{(width) => <p>{width} px</p>}</WhenNear>)
  const box = container.firstElementChild as HTMLElement
  expect([box.style.aspectRatio, box.textContent]).toEqual(['2 / 1', ''])

  size.height = 150
  see(true)
  expect(screen.getByText('300 px')).not.toBeNull()
  size.height = 0
  see(false)
  expect(screen.getByText('300 px')).not.toBeNull()
  size.height = 100
  see(false)
  expect([box.style.aspectRatio, box.textContent]).toEqual(['3 / 1', ''])
  vi.restoreAllMocks()
})
