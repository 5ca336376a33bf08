import type { ChatMessage } from '@/chat/engine/types'
import { cutToRevealed, noticeNew, openReveal, revealMore } from './revealReplies'

const reply = (id: string, content: string) => ({ id, role: 'assistant', type: 'text', content }) as ChatMessage

test('a new reply is revealed in about ninety steps without cutting an emoji, and older replies are shown in full', () => {
  const old = reply('old', '早就在了')
  const text = '🌊'.repeat(500)
  const messages = [old, reply('new', text), { ...reply('own', '我说的'), role: 'user' } as ChatMessage]
  let reveal = noticeNew(openReveal([old]), messages)
  expect(cutToRevealed(messages, reveal).map(({ content }) => content)).toEqual(['早就在了', '', '我说的'])
  let steps = 0
  while (cutToRevealed(messages, reveal) !== messages) {
    expect(cutToRevealed(messages, reveal)[1]!.content).not.toMatch(/[\ud800-\udbff]$/)
    reveal = revealMore(reveal, messages)
    steps += 1
  }
  expect(steps).toBeGreaterThan(80)
  expect(steps).toBeLessThan(92)
  expect(noticeNew(reveal, messages)).toBe(reveal)
})
