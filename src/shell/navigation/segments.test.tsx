import { act, fireEvent, render, renderHook, screen } from '@testing-library/react'
import { lazy, Suspense } from 'react'
import { appRouter } from '@/core/navigation/appRouter'
import {
  DEFAULT_MEMORY_SEGMENT,
  isMemorySegment,
  memorySegmentHref,
  type MemorySegment,
} from '@/core/pages/pageSegments'
import { BottomSheet } from '@/ui/overlays/BottomSheet'
import { SegmentedPager } from './SegmentedPager'
import { dispatchTabRetap, setSegmentUrl, useMemorySegmentNavigate } from './segmentUrl'
import { useSegmentState } from './useSegmentState'
import { useSegmentSwitchAnimation } from './useSegmentSwitchAnimation'

const segmentOf = (query: URLSearchParams): MemorySegment => {
  const named = query.get('seg')
  return isMemorySegment(named) ? named : DEFAULT_MEMORY_SEGMENT
}
const open = (address: string) => {
  appRouter.push(address)
  return renderHook(() =>
    useSegmentState({
      path: '/notes',
      resolve: segmentOf,
      hrefFor: memorySegmentHref,
      defaultSegment: DEFAULT_MEMORY_SEGMENT,
      persistKey: 'memory',
      isSegment: isMemorySegment,
    }),
  ).result
}
const address = () => window.location.pathname + window.location.search
const remember = (segment: string) => localStorage.setItem('velmorine:segment:memory', segment)

test.each([
  ['/notes', 'diary', 'diary', '/notes?seg=diary'],
  ['/notes?seg=timeline', 'diary', 'timeline', '/notes?seg=timeline'],
  ['/notes', 'gone', 'timeline', '/notes'],
])('%s after %s opens %s', (opened, remembered, segment, named) => {
  remember(remembered)
  const before = window.history.length
  const page = open(opened)
  expect([page.current.segment, address()]).toEqual([segment, named])
  expect(window.history.length).toBe(before + 1) // one entry for the page, none for its segment
  expect(localStorage.getItem('velmorine:segment:memory')).toBe(segment)
})

test('the page keeps its segment while the user is on another page, and adds it to the URL again', () => {
  remember('diary')
  const page = open('/notes')
  act(() => appRouter.push('/drive?seg=images'))
  expect([page.current.segment, page.current.isOwnPage]).toEqual(['diary', false])
  act(() => void dispatchTabRetap('/notes'))
  act(() => appRouter.push('/notes'))
  expect([page.current.segment, address()]).toEqual(['diary', '/notes?seg=diary'])
})

test('a tap on the active tab opens the first segment; other changes of the URL do not switch the segment', () => {
  const page = open('/notes?seg=diary')
  act(() => window.history.replaceState({}, '', '/notes?seg=diary&pane=diary:1'))
  expect(page.current.segment).toBe('diary')
  act(() => void dispatchTabRetap('/goals'))
  expect(page.current.segment).toBe('diary')
  act(() => void dispatchTabRetap('/notes/'))
  expect([page.current.segment, address()]).toEqual(['timeline', '/notes?pane=diary%3A1'])
})

test('a link to a segment switches within the open page, and replaces any other page', () => {
  const page = open('/notes')
  const { result: navigate } = renderHook(useMemorySegmentNavigate)
  const before = window.history.length
  act(() => navigate.current('finance'))
  expect([page.current.segment, window.history.length]).toEqual(['finance', before])
  act(() => setSegmentUrl('?seg=assets', 'push'))
  act(() => setSegmentUrl('?seg=assets', 'push'))
  expect([page.current.segment, window.history.length]).toEqual(['assets', before + 1])
  act(() => appRouter.push('/drive'))
  act(() => navigate.current('timeline'))
  expect([address(), page.current.segment]).toEqual(['/notes?seg=timeline', 'timeline'])
})

describe('the pager', () => {
  const produce = vi.fn((index: number) => <input aria-label={`pane ${index}`} />)
  const pager = (index: number, onIndexChange = vi.fn()) => (
    <SegmentedPager index={index} count={3} onIndexChange={onIndexChange} renderPane={produce} keyboardEnabled />
  )
  const pane = (index: number) => screen.getByLabelText(`pane ${index}`).closest('[data-pane]')!
  const isTouch = (touch: boolean) =>
    vi.stubGlobal('matchMedia', () => ({ matches: !touch, addEventListener() {}, removeEventListener() {} }))

  test('renders a pane when it is first shown, keeps it mounted, and only the current one is active', () => {
    isTouch(false)
    const { rerender } = render(pager(0))
    rerender(pager(2))
    rerender(pager(0))
    expect(produce.mock.calls).toEqual([[0], [2]])
    expect([pane(0), pane(2)].map((each) => [each.getAttribute('data-active'), each.hasAttribute('inert')])).toEqual([
      ['true', false],
      ['false', true],
    ])
    expect(pane(2).className).toContain('invisible')
    expect(pane(0).className).not.toContain('seg-slide')
  })

  test('slides both panes after a tap on a touch device, until the animation ends', async () => {
    vi.useFakeTimers()
    isTouch(true)
    const { rerender } = render(pager(1))
    rerender(pager(0))
    expect([pane(1).className, pane(0).className]).toEqual([
      expect.stringContaining('seg-slide-out-right'),
      expect.stringContaining('seg-slide-in-left'),
    ])
    await act(() => vi.advanceTimersByTimeAsync(420))
    expect(pane(0).className).not.toContain('seg-slide')
    vi.useRealTimers()
  })

  test("a pane keeps its typed text when the user's own order arrives, and does not slide", () => {
    isTouch(true)
    const ordered = (...ids: string[]) => (
      <SegmentedPager
        ids={ids}
        index={ids.indexOf('todos')}
        count={ids.length}
        onIndexChange={vi.fn()}
        renderPane={(index) => <input aria-label={ids[index]} />}
      />
    )
    const { rerender } = render(ordered('tasks', 'todos'))
    const field = screen.getByLabelText<HTMLInputElement>('todos')
    fireEvent.change(field, { target: { value: '买牛奶' } })
    rerender(ordered('todos', 'tasks'))
    expect(screen.getByLabelText('todos')).toBe(field)
    expect(field.closest('[data-pane]')!.className).not.toContain('seg-slide')
  })

  test('a swipe needs no further animation, but a later tap to the same pane does', () => {
    vi.useFakeTimers()
    isTouch(true)
    const change = vi.fn()
    const { rerender } = render(pager(0, change))
    const swiped = pane(0)
    const touch = (clientX: number) => ({ touches: [{ clientX, clientY: 0 }] })
    fireEvent.touchStart(swiped, touch(900))
    fireEvent.touchMove(swiped, touch(500))
    fireEvent.touchMove(swiped, touch(100))
    fireEvent.touchEnd(swiped)
    expect(change).toHaveBeenCalledWith(1)
    rerender(pager(1))
    expect(pane(1).className).not.toContain('seg-slide')
    rerender(pager(0))
    rerender(pager(1))
    expect(pane(1).className).toContain('seg-slide-in-right')
    vi.useRealTimers()
  })

  test('a pane whose code is still loading neither hides the page nor interrupts the swipe', () => {
    isTouch(true)
    const Late = lazy(() => new Promise<never>(() => undefined))
    const change = vi.fn()
    const draw = (index: number) => (index ? <Late /> : <input aria-label="pane 0" />)
    render(
      <Suspense fallback="page">
        <SegmentedPager index={0} count={3} onIndexChange={change} renderPane={draw} />
      </Suspense>,
    )
    const swiped = pane(0)
    const touch = (clientX: number) => ({ touches: [{ clientX, clientY: 0 }] })
    fireEvent.touchStart(swiped, touch(900))
    fireEvent.touchMove(swiped, touch(500))
    expect(screen.queryByText('page')).toBeNull()
    fireEvent.touchMove(swiped, touch(100))
    fireEvent.touchEnd(swiped)
    expect(change).toHaveBeenCalledWith(1)
  })

  test('the arrow keys stop at the ends and leave text fields alone', () => {
    const change = vi.fn()
    const { rerender } = render(pager(0, change))
    const press = (key: string, target: Element = document.body, keys = {}) =>
      fireEvent.keyDown(target, { key, ...keys })
    expect(press('ArrowLeft')).toBe(true)
    press('ArrowRight', screen.getByLabelText('pane 0'))
    press('ArrowRight', document.body, { altKey: true })
    expect(change).not.toHaveBeenCalled()
    expect(press('ArrowRight')).toBe(false)
    rerender(pager(2, change))
    press('ArrowRight')
    press('ArrowLeft')
    expect(change.mock.calls).toEqual([[1], [1]])
  })

  test('the arrow keys do not switch the page below an open sheet, whatever has the focus', () => {
    const change = vi.fn()
    const sheet = (open: boolean) => (
      <>
        {pager(0, change)}
        <BottomSheet open={open} onClose={() => {}} title="记一笔">
          <button type="button">日期</button>
        </BottomSheet>
      </>
    )
    const { rerender } = render(sheet(true))
    for (const target of [screen.getByRole('button', { name: '日期' }), document.body])
      fireEvent.keyDown(target, { key: 'ArrowRight' })
    expect(change).not.toHaveBeenCalled()
    rerender(sheet(false))
    fireEvent.keyDown(document.body, { key: 'ArrowRight' })
    expect(change).toHaveBeenCalledOnce()
  })
})

test('panes that a page renders itself slide together, stay for a moment after a swipe, and stop when disabled', async () => {
  vi.useFakeTimers({ shouldAdvanceTime: false })
  const slide = vi.fn(() => ({ finished: new Promise(() => undefined), cancel() {} }))
  const { result, rerender } = renderHook(useSegmentSwitchAnimation, {
    initialProps: { index: 0, enabled: true, swiped: false },
  })
  for (const pane of [0, 1]) result.current.registerNode(pane, { animate: slide } as unknown as HTMLElement)
  const lasts = async (ms: number) => {
    await act(() => vi.advanceTimersByTimeAsync(ms - 1))
    const before = result.current.switching !== null
    await act(() => vi.advanceTimersByTimeAsync(1))
    return before && result.current.switching === null
  }

  rerender({ index: 1, enabled: true, swiped: false })
  expect(result.current.switching).toEqual({ from: 0, to: 1, direction: 1, animated: true })
  expect(slide.mock.calls.map(([frames]: any) => frames.map((frame: any) => frame.transform))).toEqual([
    ['translateX(0%)', 'translateX(-100%)'],
    ['translateX(100%)', 'translateX(0%)'],
  ])
  expect(await lasts(380)).toBe(true)

  rerender({ index: 0, enabled: true, swiped: true })
  expect([slide.mock.calls.length, await lasts(340)]).toEqual([2, true])
  rerender({ index: 1, enabled: true, swiped: false })
  rerender({ index: 1, enabled: false, swiped: false })
  expect(result.current.switching).toBeNull()
  vi.useRealTimers()
})
