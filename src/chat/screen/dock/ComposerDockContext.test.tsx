import { act, render, renderHook } from '@testing-library/react'
import {
  ComposerDockProvider,
  useComposerDock,
  useComposerDockPadding,
  usePhoneComposerDockPadding,
} from './ComposerDockContext'

const measured = 'calc(132px + var(--composer-dock-gap, 24px))'

test('the padding of a page follows the height of the composer once that has been measured', () => {
  expect(renderHook(() => useComposerDockPadding('7rem')).result.current).toEqual({ paddingBottom: '7rem' })

  let renders = 0
  let dock: ReturnType<typeof useComposerDock>
  let padding = {}
  const Page = () => {
    renders++
    dock = useComposerDock()
    padding = useComposerDockPadding('7rem')
    return null
  }
  render(<Page />, { wrapper: ComposerDockProvider })
  expect(padding).toEqual({ paddingBottom: '7rem' })
  act(() => dock!.setCover(132))
  expect(padding).toEqual({ paddingBottom: measured })
  const before = renders
  act(() => dock!.setCover(132))
  expect(renders).toBe(before)
})

test('in wide windows a page gets no padding for the composer, unless it asks for it', async () => {
  const width = vi.spyOn(window, 'innerWidth', 'get').mockReturnValue(1000)
  const padding = (includeDesktop: boolean) =>
    renderHook(() => usePhoneComposerDockPadding('7rem', { includeDesktop })).result.current
  expect(padding(false)).toEqual({})
  expect(padding(true)).toEqual({ paddingBottom: '7rem' })
  width.mockReturnValue(390)
  window.dispatchEvent(new Event('resize'))
  await vi.waitFor(() => expect(padding(false)).toEqual({ paddingBottom: '7rem' }))
})
