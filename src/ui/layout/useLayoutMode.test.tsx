import { act, renderHook } from '@testing-library/react'
import { resolveLayoutMode } from '@/core/platform/layoutMode'
import { usePcShellEnabled } from './pcShellFlag'
import { useLayoutMode } from './useLayoutMode'

let width = 0
const readWidth = vi.fn(() => width)
const frames = new Map<number, () => void>()
const pointer = Object.assign(new EventTarget(), { matches: true })
const drawFrame = () =>
  act(() => {
    const due = [...frames.values()]
    frames.clear()
    due.forEach((frame) => frame())
  })

beforeEach(() => {
  let id = 0
  vi.spyOn(window, 'innerWidth', 'get').mockImplementation(readWidth)
  vi.stubGlobal('matchMedia', () => pointer)
  vi.stubGlobal('requestAnimationFrame', (frame: () => void) => (frames.set(++id, frame), id))
  vi.stubGlobal('cancelAnimationFrame', (frame: number) => frames.delete(frame))
})
afterEach(() => vi.restoreAllMocks())

test('the mode follows the size of the window, read once per frame, and the type of pointer', () => {
  width = 767
  const { result, unmount } = renderHook(useLayoutMode)
  drawFrame()
  const modes = [result.current.mode]
  for (width of [768, 1199, 1200, 1599, 1600]) {
    readWidth.mockClear()
    for (let i = 0; i < 20; i++) window.dispatchEvent(new Event('resize'))
    drawFrame()
    expect(readWidth).toHaveBeenCalledTimes(1)
    modes.push(result.current.mode)
  }
  expect(modes).toEqual(['phone', 'tablet', 'tablet', 'desktop', 'desktop', 'wide'])

  pointer.matches = false
  pointer.dispatchEvent(new Event('change'))
  drawFrame()
  expect(result.current.hasFinePointer).toBe(false)
  window.dispatchEvent(new Event('resize'))
  unmount()
  expect(frames.size).toBe(0)
})

test.each([
  ['the phone app', 1920, true, false, true, 'tablet'],
  ['the phone app', 700, true, false, true, 'phone'],
  ['a tablet with a trackpad', 1300, false, true, true, 'desktop'],
  ['a tablet', 1300, false, true, false, 'tablet'],
])('%s at %d px', (_, size, isNativeApp, isMobileWeb, hasFinePointer, mode) => {
  expect(resolveLayoutMode({ width: size, isNativeApp, isMobileWeb, hasFinePointer })).toBe(mode)
})

test('the query parameter "pc" switches the desktop layout, and the device remembers it', () => {
  const visit = (query: string) => {
    history.replaceState(null, '', `/${query}`)
    return renderHook(usePcShellEnabled).result.current
  }
  expect(['', '?pc=0', '', '?pc=no', '?pc=1', ''].map(visit)).toEqual([true, false, false, false, true, true])
  localStorage.setItem('velmorine:pc-shell', '2')
  expect(visit('')).toBe(true)
})
