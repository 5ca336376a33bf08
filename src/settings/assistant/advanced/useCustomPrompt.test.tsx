import { act, renderHook } from '@testing-library/react'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { useCustomPrompt } from './useCustomPrompt'

test('instructions that were put back hide no newer ones, and none outlive their session', () => {
  const { result, rerender } = renderHook(({ saved }) => useCustomPrompt(saved), { initialProps: { saved: '简短' } })
  act(() => result.current.write('简短些'))
  act(() => result.current.write('简短'))
  rerender({ saved: '用粤语' })
  expect(result.current.text).toBe('用粤语')
  act(() => result.current.write('叫我阿宁'))
  act(() => clearAtSessionEnd('traces'))
  expect(result.current.text).toBe('用粤语')
})
