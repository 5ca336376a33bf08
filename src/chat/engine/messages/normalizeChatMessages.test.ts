/*
 * Checks how history items become messages: which content survives as words, that several pictures
 * stay together, and that an image URL near its expiry is replaced.
 */
import type { ChatHistoryItem } from '../types'
import { normalizeChatMessages } from './normalizeChatMessages'

test.each([
  ['video', '海边的浪', '海边的浪'],
  ['video', '[视频]', undefined],
  ['file', '帮我看看', '帮我看看'],
  // The user has corrected the transcript.
  ['voice', '我叫兰溪', '我叫兰溪'],
])('a %s with the content "%s" in the history shows "%s"', async (type, content, shown) => {
  const item = { id: 'v', role: 'user', type, content, hasVoice: type === 'voice' } as ChatHistoryItem
  expect((await normalizeChatMessages([item]))[0]!.content).toBe(shown)
})

test('a message with several pictures is loaded with all of them', async () => {
  const pictures = { imageFileIds: ['a', 'b'], imageUrls: ['/api/media/a', '/api/media/b'] }
  const item = { id: 'm', role: 'user', type: 'image', ...pictures } as ChatHistoryItem
  expect(await normalizeChatMessages([item])).toMatchObject([{ type: 'image', ...pictures }])
})

test('an image URL is refreshed only if it is about to expire', async () => {
  // Every request gets the same answer, so the second URL can come back unchanged only if the code
  // kept the old one.
  vi.stubGlobal('fetch', async () => Response.json({ url: 'https://a.cn/fresh' }))
  // Relative to now, -60 has already expired, while 3600 lies beyond the 300 seconds of margin in
  // signedUrls.ts.
  const [old, good] = [-60, 3600].map((left) => `https://a.cn/x?Expires=${Math.round(Date.now() / 1000) + left}`)
  const items = [old, good].map((imageUrl, at) => ({ id: `m${at}`, role: 'user', type: 'image', imageUrl }))
  const messages = await normalizeChatMessages(items as ChatHistoryItem[])
  expect(messages.map(({ imageUrl }) => imageUrl)).toEqual(['https://a.cn/fresh', good])
})
