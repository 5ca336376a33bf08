import type { ChatHistoryItem } from '../types'
import { normalizeChatMessages } from './normalizeChatMessages'

test.each([
  ['video', '海边的浪', '海边的浪'],
  ['video', '[视频]', undefined],
  // The user has corrected the transcript.
  ['voice', '我叫兰溪', '我叫兰溪'],
])('a %s with the content "%s" in the history shows "%s"', async (type, content, shown) => {
  const item = { id: 'v', role: 'user', type, content, hasVoice: type === 'voice' } as ChatHistoryItem
  expect((await normalizeChatMessages([item]))[0]!.content).toBe(shown)
})
