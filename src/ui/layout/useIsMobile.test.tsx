import { act, renderHook } from '@testing-library/react'
import { useIsMobile } from './useIsMobile'

test('a window of 767 px is a phone, one of 768 is not, and it may change', () => {
  const phoneQuery = new EventTarget()
  vi.stubGlobal('matchMedia', () => phoneQuery)
  const width = vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(768)
  const { result } = renderHook(useIsMobile)
  const seen = [result.current]
  for (const next of [767, 768]) {
    width.mockReturnValue(next)
    act(() => void phoneQuery.dispatchEvent(new Event('change')))
    seen.push(result.current)
  }
  expect(seen).toEqual([false, true, false])
  vi.restoreAllMocks()
})
