import { act, renderHook, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { ApiError } from '@/core/http/ApiError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { db } from '@/localdata/db'
import { AiApi } from '@/services/AiApi'
import { MessageApi } from '@/services/MessageApi'
import type { ChatMessage } from '../types'
import { useVoiceMessages } from './useVoiceMessages'
import { listOutboxVoices } from './voiceOutbox'

const recording = () => ({ blob: new Blob(['sound'], { type: 'audio/webm' }), url: 'blob:1', duration: 3 })
const sendMessage = vi.fn(async () => ({ needsRecovery: false }))
const uploadVoiceRecording = vi.fn()
const link = vi.spyOn(networkStatusMonitor, 'get')
const setLink = (state: 'online' | 'offline') =>
  link.mockReturnValue({ ...networkStatusMonitor.get(), state } as ReturnType<typeof networkStatusMonitor.get>)

function useChat() {
  const [messages, setMessages] = useState<ChatMessage[]>([])
  const chat = { setMessages, sendMessage, uploadVoiceRecording, scrollToBottomOnSend: vi.fn() }
  const edits = { quotedMessage: null, handleCancelQuote: vi.fn() }
  const options = { chat: { ...chat, isLoading: false, isInitializing: false }, edits, enabled: true }
  return { messages, ...useVoiceMessages(options as unknown as Parameters<typeof useVoiceMessages>[0]) }
}

beforeEach(async () => {
  localStorage.setItem('userId', 'ann')
  localStorage.removeItem('chat-voice-outbox:ann')
  await db.fileCache.clear()
  setLink('online')
  sendMessage.mockClear()
  uploadVoiceRecording.mockReset().mockResolvedValue({ id: 'file', url: 'https://files/1' })
  vi.spyOn(MessageApi, 'createVoice').mockResolvedValue({ id: 'saved', type: 'voice', role: 'user' } as never)
  vi.spyOn(MessageApi, 'updateVoiceText').mockResolvedValue({} as never)
  vi.spyOn(AiApi, 'speechToText').mockResolvedValue({ text: '嗯 明天体检', confidence: 1 } as never)
  vi.spyOn(AiApi, 'polishVoiceText').mockResolvedValue({ polishedText: '明天体检' })
})

test('what was said becomes a question; what was heard stays readable', async () => {
  const { result } = renderHook(useChat)
  await act(() => result.current.sendAudio(recording()))
  expect(result.current.messages).toMatchObject([{ id: 'saved', content: '明天体检', voiceText: '嗯 明天体检' }])
  expect(sendMessage).toHaveBeenCalledWith('saved', '明天体检', { skipUserMessage: true })
})

test('nothing heard, nothing asked', async () => {
  vi.spyOn(AiApi, 'speechToText').mockResolvedValue({ text: '', confidence: 0.9 } as never)
  const { result } = renderHook(useChat)
  await act(() => result.current.sendAudio(recording()))
  expect(result.current.messages).toMatchObject([{ id: 'saved', content: '未识别到语音内容' }])
  expect(sendMessage).not.toHaveBeenCalled()
})

test('without a link a recording waits on the device, and goes out once when the link returns', async () => {
  setLink('offline')
  const { result } = renderHook(useChat)
  await act(() => result.current.sendAudio(recording()))
  expect(result.current.messages).toMatchObject([{ offlineQueued: true, content: '已离线，联网后自动发送' }])

  // Another surface opens the same conversation, and both hear of the link.
  setLink('online')
  const other = renderHook(useChat)
  await waitFor(() => expect(sendMessage).toHaveBeenCalledTimes(1))
  await waitFor(async () => expect(await listOutboxVoices('chat')).toEqual([]))
  expect(other.result.current.messages).toMatchObject([{ id: 'saved' }])
})

test('a link that breaks during the upload queues it; a refusal offers another try', async () => {
  const { result } = renderHook(useChat)
  uploadVoiceRecording.mockRejectedValueOnce(new ApiError('offline', 0, 'NETWORK'))
  await act(() => result.current.sendAudio(recording()))
  expect(result.current.messages).toMatchObject([{ offlineQueued: true }])
  uploadVoiceRecording.mockRejectedValueOnce(new ApiError('too long', 400, 'BAD'))
  await act(() => result.current.sendAudio(recording()))
  expect(result.current.messages[1]).toMatchObject({ error: true, content: '发送失败' })
  await act(async () => result.current.retryVoice?.())
  await waitFor(() => expect(result.current.messages.some(({ error }) => error)).toBe(false))
})
