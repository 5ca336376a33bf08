import { Capacitor } from '@capacitor/core'
import { act, renderHook } from '@testing-library/react'
import { useSheetPresentation } from './sheetPresentation'

test('sheets come from the side in a wide desktop window only', () => {
  const width = vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(800)
  const { result } = renderHook(useSheetPresentation)
  expect(result.current).toBe('drawer')
  width.mockReturnValue(767)
  act(() => void window.dispatchEvent(new Event('resize')))
  expect(result.current).toBe('bottom')
  width.mockReturnValue(800)
  vi.spyOn(Capacitor, 'isNativePlatform').mockReturnValue(true)
  expect(renderHook(useSheetPresentation).result.current).toBe('bottom')
  vi.restoreAllMocks()
})
