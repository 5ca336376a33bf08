import { fireEvent, render, screen } from '@testing-library/react'
import type { ChatMessage } from '@/chat/engine/types'
import { mockMediaPlayback } from '@/media/testPlayback'
import { VideoMessageContent } from './VideoMessageContent'

test('a video that is watched during its upload plays on in the same player afterwards', () => {
  mockMediaPlayback()
  const sent: ChatMessage = { id: 'v', role: 'user', type: 'video', videoUrl: 'blob:here' }
  const { rerender } = render(<VideoMessageContent message={sent} isUser />)
  fireEvent.click(screen.getByRole('button', { name: '播放视频' }))
  const playing = screen.getByRole('dialog').querySelector('video')

  const address = 'https://files.test/v.mp4'
  rerender(<VideoMessageContent message={{ ...sent, videoUrl: address, videoFileId: 'f' }} isUser />)
  expect(screen.getByRole('dialog').querySelector('video')).toBe(playing)
  expect(playing?.getAttribute('src')).toBe('blob:here')
})

test("another member's video has no tools that only work with the user's own files", () => {
  mockMediaPlayback()
  const message: ChatMessage = { id: 'v', role: 'assistant', type: 'video', videoUrl: 'blob:here', videoFileId: 'f' }
  const { rerender } = render(<VideoMessageContent message={message} isUser={false} />)
  fireEvent.click(screen.getByRole('button', { name: '播放视频' }))
  expect(screen.queryByRole('button', { name: 'AI 与字幕' })).toBeTruthy()
  rerender(<VideoMessageContent message={{ ...message, isFromMember: true }} isUser={false} />)
  expect(screen.queryByRole('button', { name: 'AI 与字幕' })).toBeNull()
})
