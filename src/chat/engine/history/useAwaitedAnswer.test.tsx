import { renderHook } from '@testing-library/react'
import type { ChatMessage } from '../types'
import { useAwaitedAnswer } from './useAwaitedAnswer'

const ago = (seconds: number) => new Date(Date.now() - seconds * 1000).toISOString()
const question: ChatMessage = { id: 'q', role: 'user', type: 'text', content: '在吗', createdAt: ago(5) }

test.each<[string, ChatMessage[], boolean]>([
  ['asked in another tab a moment ago', [question], true],
  ['answered', [question, { id: 'a', role: 'assistant', type: 'text', createdAt: ago(1) }], false],
  ['asked long ago', [{ ...question, createdAt: ago(600) }], false],
  ['asked on this page, which hears of its answer by itself', [{ ...question, rowId: 'user-temp-1' }], false],
  ['a picture that nobody asked about', [{ ...question, type: 'image' }], false],
])('an answer is awaited or not: %s', (_, messages, isAwaited) => {
  expect(renderHook(() => useAwaitedAnswer(messages)).result.current).toBe(isAwaited)
})
