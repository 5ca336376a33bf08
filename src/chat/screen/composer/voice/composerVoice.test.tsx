import { act, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { clearAllChatDrafts } from '@/chat/engine/drafts/chatDrafts'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { ApiError } from '@/core/http/ApiError'
import type { OnRecording } from '@/media/voice/VoiceCapture'
import { AiApi } from '@/services/AiApi'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { ChatComposer, type ChatComposerProps } from '../ChatComposer'

const stopRecording = vi.fn<(discard: boolean, onResult?: OnRecording) => void>()
const revokeUrl = vi.fn()
const upload = vi.fn(async () => ({ id: 'file' }))

function Composer({ text = '', ...props }: { text?: string } & Partial<ChatComposerProps>) {
  const [input, setInput] = useState(text)
  const [isRecording, setIsRecording] = useState(false)
  const recording = {
    isRecording,
    recordingTime: 2,
    audioLevels: [0.05],
    startRecording: async () => {
      setIsRecording(true)
      return true
    },
    stopRecording: (discard: boolean, onResult?: OnRecording) => {
      setIsRecording(false)
      stopRecording(discard, onResult)
    },
  }
  const common = { input, setInput, draftKey: 'chat', onSend: vi.fn(), voice: { recording, upload } }
  return <ChatComposer {...common} {...props} />
}

const field = () => screen.getByRole<HTMLTextAreaElement>('textbox', { hidden: true })
const at = (y: number) => ({ pointerId: 1, button: 0, clientX: 100, clientY: 500 - y })
const pass = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms))

beforeEach(() => {
  clearAllChatDrafts()
  stopRecording.mockClear()
  URL.revokeObjectURL = revokeUrl
})
afterEach(() => vi.useRealTimers())

test.each<[what: string, text: string, early: number, slides: number[], discards: boolean[]]>([
  ['releasing sends the recording', '', 0, [], [false]],
  ['releasing after a slide up discards the recording', '', 0, [61], [true]],
  ['sliding up and down again sends the recording after all', '', 0, [61, 59], [false]],
  ['a field with only white space counts as empty', ' ', 12, [], [false]],
  ['a finger that moves first starts no recording', '', 13, [], []],
  ['a field with text starts no recording', '你好', 0, [], []],
])('holding the field: %s', async (_what, text, early, slides, discards) => {
  vi.useFakeTimers()
  render(<Composer text={text} />)
  fireEvent.pointerDown(field(), at(0))
  fireEvent.pointerMove(field(), at(early))
  await pass(350)
  for (const y of slides) fireEvent.pointerMove(field(), at(y))
  fireEvent.pointerUp(field(), at(slides.at(-1) ?? early))
  expect(stopRecording.mock.calls.map(([discard]) => discard)).toEqual(discards)
})

test('during a recording the finger scrolls nothing; if a reply begins meanwhile, the recording is discarded', async () => {
  vi.useFakeTimers()
  const { rerender } = render(<Composer />)
  fireEvent.pointerDown(field(), at(0))
  expect(fireEvent.touchMove(field())).toBe(true)
  await pass(350)
  expect(fireEvent.touchMove(field())).toBe(false)
  rerender(<Composer isLoading />)
  fireEvent.pointerUp(field(), at(0))
  expect(stopRecording.mock.calls).toEqual([[true, undefined]])
})

test('a recording is discarded when its conversation or its microphone button disappears', async () => {
  const press = () => act(async () => void fireEvent.pointerDown(screen.getByRole('button', { name: '录音' }), at(0)))
  const { rerender } = render(<Composer />)
  await press()
  rerender(<Composer draftKey="other" />)
  await press()
  rerender(<Composer draftKey="other" voice={undefined} />)
  expect(stopRecording.mock.calls).toEqual([
    [true, undefined],
    [true, undefined],
  ])
  expect(screen.queryByText('点击发送')).toBeNull()
})

test('a recording goes on while another browser tab is shown; leaving the page inside the app discards it', async () => {
  const show = (isShown: boolean) => {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(!isShown)
    act(() => void document.dispatchEvent(new Event('visibilitychange')))
  }
  const page = (active: boolean) => (
    <PageActivityProvider active={active}>
      <Composer />
    </PageActivityProvider>
  )
  const { rerender } = render(page(true))
  await act(async () => void fireEvent.pointerDown(screen.getByRole('button', { name: '录音' }), at(0)))
  show(false)
  show(true)
  expect(stopRecording).not.toHaveBeenCalled()
  expect(screen.getByText('点击发送')).toBeTruthy()
  rerender(page(false))
  expect(stopRecording.mock.calls).toEqual([[true, undefined]])
})

test.each([
  ['记下：', '记下： 明天体检'],
  ['记下\n', '记下\n明天体检'],
])('the words of a recording are added after %j', async (text, expected) => {
  vi.spyOn(AiApi, 'speechToText').mockResolvedValue({ text: '嗯 明天体检', confidence: 1 } as never)
  vi.spyOn(AiApi, 'polishVoiceText').mockResolvedValue({ polishedText: '明天体检' })
  render(<Composer text={text} />)
  const microphone = screen.getByRole('button', { name: '录音' })
  await act(async () => void fireEvent.pointerDown(microphone, at(0)))
  const toText = screen.getByRole('button', { name: '停止录音并转文字' })
  // This button appears where the microphone was, and must ignore the click that ends the press on the microphone.
  fireEvent.click(toText, { detail: 1 })
  expect(stopRecording).not.toHaveBeenCalled()
  fireEvent.pointerDown(toText)
  fireEvent.click(toText, { detail: 1 })
  await act(async () => stopRecording.mock.lastCall![1]!({ blob: new Blob(['sound']), url: 'blob:1', duration: 2 }))
  await waitFor(() => expect(field().value).toBe(expected))
  expect(revokeUrl).toHaveBeenCalledWith('blob:1')
})

test.each([
  ['can be sent again', new TypeError('Failed to fetch'), true],
  ['cannot be sent again if the server has no speech recognition', new ApiError('这台服务器还听不懂语音', 501), false],
])('a recording whose words could not be recognised %s', async (_what, failure, isOffered) => {
  vi.spyOn(AiApi, 'speechToText').mockRejectedValue(failure)
  const tell = vi.spyOn(earlyToast, 'error').mockClear()
  render(<Composer />)
  await act(async () => void fireEvent.pointerDown(screen.getByRole('button', { name: '录音' }), at(0)))
  const toText = screen.getByRole('button', { name: '停止录音并转文字' })
  fireEvent.pointerDown(toText)
  fireEvent.click(toText, { detail: 1 })
  await act(async () => stopRecording.mock.lastCall![1]!({ blob: new Blob(['sound']), url: 'blob:1', duration: 2 }))
  await waitFor(() => expect(tell).toHaveBeenCalledOnce())
  expect(tell.mock.lastCall![1]?.action !== undefined).toBe(isOffered)
})

test('the second of two quick taps on "send" stops no task and begins no recording', async () => {
  const stopTask = vi.fn()
  render(<Composer text="再短一点" onStopWork={stopTask} />)
  const press = async (name: string) => {
    const button = screen.getByRole('button', { name })
    await act(async () => void fireEvent.pointerDown(button, at(0)))
    fireEvent.click(button, { detail: 1 })
  }
  await press('发送消息')
  await press('停止任务')
  await press('录音')
  expect(stopTask).not.toHaveBeenCalled()
  expect(screen.queryByText('点击发送')).toBeNull()
})
