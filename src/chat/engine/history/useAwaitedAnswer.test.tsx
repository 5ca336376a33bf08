import { renderHook } from '@testing-library/react'
import type { ChatMessage } from '../types'
import { useAwaitedAnswer, withoutInterruptionError } from './useAwaitedAnswer'

const ago = (seconds: number) => new Date(Date.now() - seconds * 1000).toISOString()
const question: ChatMessage = { id: 'q', role: 'user', type: 'text', content: '在吗', createdAt: ago(5) }

const cutOff: ChatMessage = { id: 'bot-temp-1', role: 'assistant', type: 'bot', error: true, isCutOff: true }
const card: ChatMessage = { id: 'card-1', role: 'system', type: 'card' }

test.each<[string, ChatMessage[], boolean]>([
  ['asked in another tab a moment ago', [question], true],
  ['asked with a file from the drive, without words', [{ ...question, content: '' }], true],
  ['answered', [question, { id: 'a', role: 'assistant', type: 'text', createdAt: ago(1) }], false],
  ['asked long ago', [{ ...question, createdAt: ago(600) }], false],
  ['asked on this page, which receives the reply itself', [{ ...question, rowId: 'user-temp-1' }], false],
  [
    'a voice message without recognized words',
    [{ ...question, type: 'voice', content: '', voiceText: '识别失败' }],
    false,
  ],
  ['a voice message that was not transcribed', [{ ...question, type: 'voice', content: '' }], false],
  ['a picture that nobody asked about', [{ ...question, type: 'image' }], false],
  ['reply was streaming when its page was closed', [question, { ...cutOff, createdAt: ago(5) }, card], true],
  ['reply was interrupted long ago', [question, { ...cutOff, createdAt: ago(600) }], false],
])('whether the page waits for an answer: %s', (_, messages, isAwaited) => {
  expect(renderHook(() => useAwaitedAnswer(messages)).result.current).toBe(isAwaited)
})

test('an interrupted reply is not shown as failed while its rest is awaited', () => {
  expect(withoutInterruptionError([question, cutOff, card])).toEqual([question, card])
  expect(withoutInterruptionError([question, { ...cutOff, content: '我想' }])).toMatchObject([
    question,
    { content: '我想', error: false },
  ])
  const older = [cutOff, question]
  expect(withoutInterruptionError(older)).toBe(older)
})
