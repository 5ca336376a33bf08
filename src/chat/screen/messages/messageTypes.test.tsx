import { fireEvent, render, screen } from '@testing-library/react'
import { useVoicePlayback } from '@/chat/engine/playback/useVoicePlayback'
import type { ChatMessage } from '@/chat/engine/types'
import { ChatMessageItem } from './ChatMessageItem'

/** A page that has messages and no chat around them. */
function Page({ message }: { message: ChatMessage }) {
  return <ChatMessageItem {...useVoicePlayback().listProps} message={message} />
}

test.each<[string, Partial<ChatMessage>, string]>([
  ['text', { content: '好' }, '好'],
  ['voice', { audioUrl: 'a.mp3', duration: 5, content: '听见了' }, '听见了'],
  ['audio', { audioUrl: 'b.mp3', audioFile: { id: 'f', filename: '海浪.mp3', size: 1536 } }, '1.5 KB'],
  ['image', { imageUrl: 'a.webp' }, ''],
  ['file', { fileFile: { id: 'f', filename: '周报.pdf', size: 1536 } }, '周报.pdf'],
  ['file', { fileFile: { id: 'f', filename: '周报', mimeType: 'application/pdf', size: 1536 } }, '周报PDF · 1.5 KB'],
  ['video', { videoUrl: 'a.mp4', videoFile: { id: 'v', filename: '旅行.mp4' } }, ''],
  ['location', { address: '外滩', longitude: 121.49, latitude: 31.24 }, '外滩'],
  [
    'share',
    { share: { ownerName: '小林', title: '周末去哪', messages: [{ content: '一' }, { content: ' ' }] } },
    '共 2 条消息',
  ],
  ['bot', { role: 'assistant', content: '在' }, '在'],
])('a message of type %s can be drawn in any page', async (type, fields, text) => {
  const message = { id: 'm', role: 'user', type, ...fields } as ChatMessage
  const { container } = render(<Page message={message} />)
  await vi.waitFor(() => expect(container.querySelector('[data-message-id]')!.textContent).toContain(text))
  if (!text) await vi.waitFor(() => expect(container.querySelector('button, img, video')).toBeTruthy())
})

test('a location links to the map, with its longitude first; a shared conversation is a button only if the host can open it', async () => {
  const place = { id: 'm', role: 'user', type: 'location', longitude: 116.397, latitude: 39.909 } as const
  const { unmount } = render(<ChatMessageItem message={place} />)
  const { href, rel } = await screen.findByRole<HTMLAnchorElement>('link')
  expect([new URL(href).searchParams.get('position'), rel]).toEqual(['116.397,39.909', 'noopener noreferrer'])
  unmount()
  const open = vi.fn()
  const shared: ChatMessage = { id: 's', role: 'user', type: 'share', share: { ownerName: '小林', title: '周末去哪' } }
  const { rerender } = render(<ChatMessageItem message={shared} />)
  await screen.findByText('周末去哪')
  expect(screen.queryByRole('button')).toBeNull()
  rerender(<ChatMessageItem message={shared} onOpenShareMessage={open} />)
  fireEvent.click(screen.getByRole('button'))
  expect(open).toHaveBeenCalledWith(shared)
})
