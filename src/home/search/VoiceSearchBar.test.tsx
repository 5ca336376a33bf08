import { fireEvent, render, screen } from '@testing-library/react'
import { useSpokenText } from '@/chat/engine/voiceMessages/useSpokenText'
import { VoiceSearchBar } from './VoiceSearchBar'

vi.mock('@/chat/engine/voiceMessages/useSpokenText')

test('sliding up before releasing the button cancels the voice search', () => {
  const stopRecording = vi.fn()
  vi.mocked(useSpokenText).mockReturnValue({
    isRecording: true,
    recordingTime: 3,
    startRecording: async () => true,
    stopRecording,
  } as unknown as ReturnType<typeof useSpokenText>)
  render(<VoiceSearchBar onText={() => undefined} />)
  const button = screen.getByRole('button')
  button.setPointerCapture = () => undefined
  for (const clientY of [640, 639]) {
    fireEvent.pointerDown(button, { clientY: 700 })
    fireEvent.pointerMove(button, { clientY })
    expect(button.textContent).toBe(clientY === 640 ? '松开搜索 3″' : '松开取消')
    fireEvent.pointerUp(button, { clientY })
  }
  expect(stopRecording.mock.calls).toEqual([[false], [true]])
})
