import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import type { ChatMessage } from '@/chat/engine/types'
import { letMediaPlay } from '@/media/testPlayback'
import { VideoMessageContent } from './VideoMessageContent'

test('a video that is watched while it goes up does not start over once it is there', async () => {
  letMediaPlay()
  const sent: ChatMessage = { id: 'v', role: 'user', type: 'video', videoUrl: 'blob:here' }
  const { rerender } = render(<VideoMessageContent message={sent} isUser />)
  fireEvent.click(screen.getByRole('button', { name: '播放视频' }))
  const playing = () => screen.getByRole('dialog').querySelector('video')!
  playing().currentTime = 5
  fireEvent.timeUpdate(playing())

  const address = 'https://files.test/v.mp4'
  rerender(<VideoMessageContent message={{ ...sent, videoUrl: address, videoFileId: 'f' }} isUser />)
  await waitFor(() => expect(playing().getAttribute('src')).toBe(address))
  Object.defineProperty(playing(), 'duration', { value: 20 })
  fireEvent.loadedMetadata(playing())
  expect(playing().currentTime).toBe(5)
})
