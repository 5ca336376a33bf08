import { act, renderHook } from '@testing-library/react'
import { CallStore, type CallState } from '../call/CallStore'
import { selectCallVisual, useDisplayedCallVisual } from './callVisual'

beforeEach(() => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'performance'] }))
afterEach(() => vi.useRealTimers())

function show(isStill = false) {
  let state: CallState = { ...CallStore.getInitialState(), status: 'calling' }
  const { result, rerender } = renderHook(() => useDisplayedCallVisual(selectCallVisual(state), isStill))
  return {
    label: () => result.current.label,
    pass: (ms: number): void => act(() => void vi.advanceTimersByTime(ms)),
    become: (change: Partial<CallState>) => {
      state = { ...state, ...change }
      rerender()
    },
  }
}

test('thinking is shown only after a delay, and then for a minimum time', () => {
  const { label, pass, become } = show()
  become({ isThinking: true })
  pass(200)
  expect(label()).toBe('')
  become({ isThinking: false, isAssistantSpeaking: true })
  expect(label()).toBe('正在说话…')
  become({ isThinking: true, isAssistantSpeaking: false })
  pass(261)
  expect(label()).toBe('正在思考…')
  become({ isThinking: false })
  pass(400)
  expect(label()).toBe('正在思考…')
  pass(61)
  expect(label()).toBe('')
})

test('with reduced motion, changes are shown at once; after the end, the last state stays', () => {
  const { label, become, pass } = show(true)
  become({ isThinking: true })
  expect(label()).toBe('正在思考…')
  pass(1)
  become({ status: 'ended' })
  pass(1000)
  expect(label()).toBe('正在思考…')
})
