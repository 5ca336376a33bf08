import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { toast } from 'sonner'
import { MessageContent } from '@/chat/cards/content/MessageContent'
import { AiApi, type HeardSpeech } from '@/services/AiApi'
import { MessageApi } from '@/services/MessageApi'
import { convertVoiceToText } from './convertVoiceToText'
import type { ChatMessage } from './types'

const listen = vi.spyOn(AiApi, 'speechToText')
const readStored = vi.spyOn(MessageApi, 'getById')
const keepHeard = vi.spyOn(MessageApi, 'updateVoiceText')
const voice: ChatMessage = {
  id: 'v',
  role: 'user',
  type: 'voice',
  audioFileId: 'file',
  audioUrl: 'https://files/v.mp3',
  duration: 2,
}

function Voice({ fields }: { fields?: Partial<ChatMessage> }) {
  const [message, setMessage] = useState({ ...voice, ...fields })
  const convert = async () => {
    const words = await convertVoiceToText(message)
    if (words) setMessage({ ...message, ...words })
  }
  return <MessageContent message={message} onConvertToText={convert} />
}

beforeEach(() => {
  listen.mockReset()
  keepHeard.mockReset().mockResolvedValue({} as never)
  readStored.mockReset().mockResolvedValue({} as never)
  vi.spyOn(MessageApi, 'updateContent')
    .mockReset()
    .mockResolvedValue({} as never)
  vi.spyOn(AiApi, 'polishVoiceText').mockResolvedValue({ polishedText: '买了洋甘菊' })
  vi.spyOn(toast, 'info').mockReset()
  vi.spyOn(toast, 'error').mockReset()
})

test('a voice message is transcribed only once, and the original transcript can be shown', async () => {
  let answer!: (heard: HeardSpeech) => void
  listen.mockReturnValue(new Promise((resolve) => (answer = resolve)))
  render(<Voice />)
  const button = await screen.findByText('转文字')
  fireEvent.click(button)
  fireEvent.click(button)
  screen.getByText('转换中...')
  answer({ text: '嗯买了洋甘菊 ' })
  await screen.findByText('买了洋甘菊')
  expect(listen.mock.calls).toEqual([[{ audioFileId: 'file' }]])
  expect(keepHeard.mock.calls).toEqual([['v', '嗯买了洋甘菊']])
  fireEvent.click(screen.getByText('查看原文'))
  screen.getByText('嗯买了洋甘菊')
})

test('a failed transcription leaves the message unchanged, and a recording without speech is reported', async () => {
  listen.mockResolvedValueOnce({ text: '[语音识别失败]' }).mockResolvedValueOnce({ text: '' })
  render(<Voice fields={{ content: '识别失败', voiceText: '识别失败' }} />)
  fireEvent.click(await screen.findByText('重新识别'))
  await waitFor(() => expect(toast.error).toHaveBeenCalledWith('识别失败，请稍后重试'))
  fireEvent.click(await screen.findByText('重新识别'))
  await screen.findByText('未识别到语音内容')
  expect(toast.info).toHaveBeenCalledWith('未识别到语音内容')
})

test.each([
  [{ offlineQueued: true }, 'info', '语音还在本机排队，联网后会自动发送'],
  [{ audioFileId: 'voice-temp-1', audioUrl: 'blob:v' }, 'error', '这段语音还没有发送成功，请重发或重新录制'],
] as const)('a recording that has not been uploaded is not transcribed: %o', async (fields, kind, text) => {
  await convertVoiceToText({ ...voice, ...fields })
  expect(toast[kind]).toHaveBeenCalledWith(text)
  expect(listen).not.toHaveBeenCalled()
})

test('a text that the user has edited during the transcription is not overwritten', async () => {
  listen.mockResolvedValue({ text: '我见到了小明' })
  readStored.mockResolvedValue({ content: '我见到了晓明' } as never)
  expect(await convertVoiceToText({ ...voice, content: '识别失败' })).toBeUndefined()
  expect(MessageApi.updateContent).not.toHaveBeenCalled()
})
