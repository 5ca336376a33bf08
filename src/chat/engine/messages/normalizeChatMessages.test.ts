import type { ChatHistoryItem } from '../types'
import { normalizeChatMessages } from './normalizeChatMessages'

test.each([
  ['海边的浪', '海边的浪'],
  ['[视频]', undefined],
  ['', undefined],
])('a video sent with the words "%s" shows "%s" when it comes back', async (content, shown) => {
  const item = { id: 'v', role: 'user', type: 'video', content, videoFileId: 'f' } as ChatHistoryItem
  expect((await normalizeChatMessages([item]))[0]!.content).toBe(shown)
})
