/*
 * Checks the phone breakpoint with a mocked window width.
 */
import { fireEvent, renderHook, waitFor } from '@testing-library/react'
import { useIsMobile } from './useIsMobile'

test('a window of 767 px is a phone, one of 768 is not, and it may change', async () => {
  const width = vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(768)
  const { result } = renderHook(useIsMobile)
  expect(result.current).toBe(false)
  // Crosses the boundary in both directions, starting from 768.
  for (const next of [767, 768]) {
    width.mockReturnValue(next)
    fireEvent.resize(window)
    await waitFor(() => expect(result.current).toBe(next === 767))
  }
  // Gives later tests the real `innerWidth` back.
  vi.restoreAllMocks()
})
