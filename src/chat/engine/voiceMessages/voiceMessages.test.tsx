/*
 * Runs `useVoiceMessages` on a small chat whose message list is real, while the network state, the
 * upload and the server calls are mocked. The outbox is not mocked, so a recording that can't be
 * sent at once really passes through the database and comes back from it. The tests change the
 * link, the microphone, the loading flag or the stored user, then check three things: the message
 * list, the calls to the server and what is left in the outbox. Since outbox, local storage and
 * spies outlive a test, `beforeEach` has to reset them.
 */
import { act, renderHook, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { beforeEach, expect, test, vi } from 'vitest'
import { useStore } from 'zustand'
import { createStore } from 'zustand/vanilla'
import { ApiError } from '@/core/http/ApiError'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { fileStorageService } from '@/localdata/files/fileStorageService'
import { closeMicrophone, openMicrophone } from '@/media/speechFocus'
import { AiApi } from '@/services/AiApi'
import { MessageApi } from '@/services/MessageApi'
import { mergeChatMessages } from '../messages/mergeChatMessages'
import type { ChatMessage } from '../types'
import { useVoiceMessages } from './useVoiceMessages'
import { enqueueOfflineVoice, forgetOutboxVoices, listOutboxVoices } from './voiceOutbox'

/**
 * Sound and URL are the same for each recording, so the tests tell recordings apart by `duration`.
 */
const recording = (duration = 3) => ({ blob: new Blob(['sound'], { type: 'audio/webm' }), url: 'blob:1', duration })
const sendMessage = vi.fn(async () => ({ needsRecovery: false }))
const sendAttachments = vi.fn(async () => ({ attached: {}, undelivered: {} }))
/** The quote and the skills that are chosen in the composer. */
const beside = { text: '', quoted: { id: 'quoted' }, skillSlugs: ['coach'] }
const uploadVoiceRecording = vi.fn()
const link = vi.spyOn(networkStatusMonitor, 'get')
/**
 * Changes only what `get` returns, keeping its other fields. No listener hears of it, so a hook
 * that is already mounted starts nothing.
 */
const setLink = (state: 'online' | 'offline') =>
  link.mockReturnValue({ ...networkStatusMonitor.get(), state } as ReturnType<typeof networkStatusMonitor.get>)
const subscribe = vi.spyOn(networkStatusMonitor, 'subscribe')
/**
 * Changes the link and also informs the listeners, which are taken from the recorded calls of
 * `subscribe`. Even those that have unsubscribed since are called.
 */
const tellLink = (state: 'online' | 'offline') =>
  act(async () => {
    // The state has to change first, because code that a listener starts asks `get` whether the
    // device is online.
    setLink(state)
    subscribe.mock.calls.forEach(([listener]) => listener(networkStatusMonitor.get()))
  })

/**
 * The list with which the next chat starts. `useChat` reads it only at its first render, so a test
 * must set it before `renderHook`.
 */
let shownBefore: ChatMessage[]

/**
 * `isLoading` is the prop of the rendered hook: `rerender(true)` acts as the start of a reply, and
 * `rerender(false)` as its end.
 */
function useChat(isLoading = false) {
  // As in the app, a change to the list takes effect at once and not only with the next render.
  const [list] = useState(() => createStore(() => ({ messages: shownBefore })))
  const { messages } = useStore(list)
  // The change is applied to the newest list, not to that of a render. An async function which
  // began several renders ago therefore doesn't undo later changes.
  const [setMessages] = useState(
    () => (change: (messages: ChatMessage[]) => ChatMessage[]) =>
      list.setState({ messages: change(list.getState().messages) }),
  )
  const chat = { setMessages, sendMessage, uploadVoiceRecording, scrollToBottomOnSend: vi.fn() }
  // Without `sessionId` and `storageKey`, recordings are stored under `DEFAULT_CHAT_SESSION_ID`.
  // That is why the tests list the outbox with the key 'chat'.
  const options = { chat: { ...chat, isLoading, isInitializing: false }, sendAttachments, enabled: true }
  const { sendAudio, retryVoice } = useVoiceMessages(options as unknown as Parameters<typeof useVoiceMessages>[0])
  return { messages, setMessages, retryVoice, sendAudio: (made = recording()) => sendAudio(made, beside) }
}

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  shownBefore = []
  // The outbox works only for a signed-in user: without one, nothing is stored and the list is
  // empty.
  localStorage.setItem('userId', 'ann')
  await forgetOutboxVoices('ann')
  setLink('online')
  // Otherwise `tellLink` would also call the listeners of earlier tests.
  subscribe.mockClear()
  sendMessage.mockClear()
  // Numbers the created messages from 1 in each test, so 'saved2' is the second voice message that
  // the server has accepted.
  let saved = 0
  uploadVoiceRecording.mockReset().mockResolvedValue({ id: 'file', url: 'https://files/1' })
  // Spying again on a method that is already spied on returns the same spy, so the calls of the
  // previous test must be cleared.
  vi.spyOn(MessageApi, 'createVoice')
    .mockClear()
    .mockImplementation(async () => ({ id: `saved${++saved}`, type: 'voice', role: 'user' }) as never)
  vi.spyOn(MessageApi, 'updateVoiceText')
    .mockClear()
    .mockResolvedValue({} as never)
  // The recognized and the polished text differ, so that a test can see which of them ended up in
  // `voiceText`, in `content` and in the question.
  vi.spyOn(AiApi, 'speechToText').mockResolvedValue({ text: '嗯 明天体检', confidence: 1 } as never)
  vi.spyOn(AiApi, 'polishVoiceText').mockResolvedValue({ polishedText: '明天体检' })
})

test('a recording becomes a question with all attachments, and its transcript is kept', async () => {
  const references = [{ fileId: 'plan', filename: '计划.pdf' }]
  const attached = { hasImage: true, imageFileIds: ['sea'], references }
  sendAttachments.mockResolvedValueOnce({ attached, undelivered: {} })
  const { result } = renderHook(useChat)
  await act(() => result.current.sendAudio(recording()))
  // The array must match in length, too, so this also proves that the placeholder for the reply
  // was removed.
  expect(result.current.messages).toMatchObject([{ id: 'saved1', content: '明天体检', voiceText: '嗯 明天体检' }])
  expect(sendMessage).toHaveBeenCalledWith('saved1', '明天体检', {
    skipUserMessage: true,
    skillSlugs: ['coach'],
    quotedMessageId: 'quoted',
    hasImage: true,
    imageFileIds: ['sea'],
    references,
  })
  expect(MessageApi.createVoice).toHaveBeenCalledWith(expect.objectContaining({ references }))
})

test.each([
  ['silence', async () => ({ text: '', confidence: 0.9 }), '未识别到语音内容'],
  ['a failed recognition', () => Promise.reject(new ApiError('timeout', 502)), '识别失败'],
  // If the server has no speech recognition, the message must not be marked as failed.
  ['a server without speech recognition', () => Promise.reject(new ApiError('这台服务器还听不懂语音', 501)), ''],
])('without recognized words, the assistant is not asked: %s', async (_, hear, text) => {
  vi.spyOn(AiApi, 'speechToText').mockImplementation(hear)
  const { result } = renderHook(useChat)
  await act(() => result.current.sendAudio(recording()))
  expect(result.current.messages).toMatchObject([{ id: 'saved1', content: text, voiceText: text }])
  // The third row expects an empty text, and then nothing may be saved. In the other rows, the
  // notice is saved once as the text of the message.
  expect(vi.mocked(MessageApi.updateVoiceText).mock.calls).toEqual(text ? [['saved1', text]] : [])
  // Two conditions in `ask` prevent the question: the notices count as placeholder texts, and the
  // empty text of the third row fails the check with `trim`.
  expect(sendMessage).not.toHaveBeenCalled()
})

test('an offline recording waits on the device, and is sent once when the connection is back', async () => {
  setLink('offline')
  const { result } = renderHook(useChat)
  await act(() => result.current.sendAudio(recording()))
  expect(result.current.messages).toMatchObject([{ offlineQueued: true, content: '已离线，联网后自动发送' }])

  // A second view shows the same conversation, and both notice that the connection is back.
  const other = renderHook(useChat)
  // The list of this view started empty, so its message can only come from the outbox.
  await waitFor(() => expect(other.result.current.messages).toHaveLength(1))
  // Once the server has the recording, it must not be sent again, even if the reply fails.
  sendMessage.mockRejectedValueOnce(new Error('gone'))
  await tellLink('online')
  await waitFor(() => expect(sendMessage).toHaveBeenCalled())
  // The recording is removed through `onArrived`, before the question is asked. The failing
  // `sendMessage` therefore can't bring it back.
  expect(await listOutboxVoices('chat')).toEqual([])
  // Both views react to the connection, but `replays` lets only one of them send.
  expect([MessageApi.createVoice, sendMessage].map((call) => vi.mocked(call).mock.calls.length)).toEqual([1, 1])
  const question = { skipUserMessage: true, skillSlugs: ['coach'], quotedMessageId: 'quoted' }
  expect(sendMessage).toHaveBeenCalledWith('saved1', '明天体检', question)
})

test('after a failed recording the next ones wait, and nothing is sent again until the connection is back', async () => {
  await enqueueOfflineVoice(recording(3))
  // Id and order both come from `Date.now()`. Two recordings made in the same millisecond would
  // get the same id, and the second would overwrite the first.
  await new Promise((resolve) => setTimeout(resolve, 2))
  await enqueueOfflineVoice(recording(4))
  // Acts as a message from a cached list whose recording is no longer in the outbox. It has to
  // disappear when the waiting ones are shown.
  const gone = { id: 'voice-offline-1', type: 'voice', role: 'user', offlineQueued: true } as ChatMessage
  shownBefore = [gone]
  uploadVoiceRecording.mockRejectedValue(new ApiError('full', 500, 'FULL'))
  const { result } = renderHook(useChat)
  await waitFor(() => expect(result.current.messages.map(({ duration }) => duration)).toEqual([3, 4]))
  await tellLink('online')
  // One upload in all means two things: after recording 3 had failed, 4 was not tried, and the
  // news 'online' without a preceding loss started no new attempt.
  expect(uploadVoiceRecording).toHaveBeenCalledTimes(1)

  uploadVoiceRecording.mockResolvedValue({ id: 'file', url: 'https://files/1' })
  // The loss must come first, because only a connection that returns triggers the next attempt.
  await tellLink('offline')
  await tellLink('online')
  await waitFor(() => expect(sendMessage).toHaveBeenCalledTimes(2))
  await waitFor(() =>
    expect(result.current.messages.map(({ id, duration }) => [id, duration])).toEqual([
      ['saved1', 3],
      ['saved2', 4],
    ]),
  )
})

test('if the connection breaks during the upload, the recording is queued; refused ones can be sent again together', async () => {
  const { result, rerender } = renderHook(useChat)
  // Wait until the app has read the empty outbox. If it reads the outbox later, it changes the order of the messages.
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)))
  uploadVoiceRecording.mockRejectedValueOnce(new ApiError('offline', 0, 'NETWORK'))
  await act(() => result.current.sendAudio(recording()))
  expect(result.current.messages).toMatchObject([{ offlineQueued: true }])
  // These errors are refusals and not a lost connection, so both recordings go into the `failed`
  // list of the hook and not into the outbox. The queued one stays at index 0, which puts the
  // second refused one at index 2.
  for (const duration of [5, 6]) {
    uploadVoiceRecording.mockRejectedValueOnce(new ApiError('too long', 400, 'BAD'))
    await act(() => result.current.sendAudio(recording(duration)))
  }
  expect(result.current.messages[2]).toMatchObject({ error: true, content: '发送失败' })
  // While a reply is streaming, the refused recordings stay in the list.
  rerender(true)
  // `retryVoice` returns early during a reply, before it clears `failed`. Clearing first would
  // lose the recordings, as they exist nowhere else.
  await act(async () => result.current.retryVoice?.())
  expect(result.current.messages.map(({ duration }) => duration)).toEqual([3, 5, 6])
  rerender(false)
  await act(async () => result.current.retryVoice?.())
  // The returned `retryVoice` gives back no promise, so `act` can't wait for the sending.
  await waitFor(() => expect(sendMessage).toHaveBeenCalledTimes(2))
  expect(sendMessage).toHaveBeenLastCalledWith('saved2', '明天体检', expect.objectContaining({ skillSlugs: ['coach'] }))
  expect(result.current.messages.map(({ duration, error }) => [duration, error])).toEqual([
    [3, undefined],
    [5, undefined],
    [6, undefined],
  ])
})

test('a recording is sent again with the same id if the response was lost', async () => {
  await enqueueOfflineVoice(recording())
  vi.mocked(MessageApi.createVoice).mockRejectedValueOnce(new ApiError('offline', 0, 'NETWORK'))
  renderHook(useChat)
  await waitFor(() => expect(MessageApi.createVoice).toHaveBeenCalledTimes(1))
  await tellLink('offline')
  // Lets the first replay end. While it runs, a new request only makes it read the outbox again,
  // and it skips the ids it has already tried, so this recording would not be sent.
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)))
  await tellLink('online')
  await waitFor(() => expect(sendMessage).toHaveBeenCalledOnce())
  const sent = vi.mocked(MessageApi.createVoice).mock.calls.map(([body]) => (body as { clientId?: string }).clientId)
  // Exactly two attempts with equal ids. `expect.any(String)` is needed because two missing ids
  // would be equal as well.
  expect(sent).toEqual([expect.any(String), sent[0]])
})

test('recordings that an earlier release has queued are moved into the outbox', async () => {
  const { id: fileCacheId } = await fileStorageService.saveFile(recording().blob, 'audio')
  const earlier = { localMessageId: 'voice-offline-7', fileCacheId, duration: 7, createdAt: 7 }
  localStorage.setItem('chat-voice-outbox:ann', JSON.stringify([earlier]))
  // Listing is what moves the old entries. The second call shows that the recording is neither
  // lost nor doubled afterwards.
  await listOutboxVoices('chat')
  expect(await listOutboxVoices('chat')).toMatchObject([{ localMessageId: 'voice-offline-7', duration: 7 }])
  expect(localStorage.getItem('chat-voice-outbox:ann')).toBeNull()
})

test('if the page is closed during the upload, the recording is in the outbox of the next page', async () => {
  // An upload that never ends keeps the recording in the state in which a closed page would leave
  // it.
  uploadVoiceRecording.mockReturnValue(new Promise(() => undefined))
  const { result } = renderHook(useChat)
  act(() => void result.current.sendAudio(recording(9)))
  await waitFor(() => expect(uploadVoiceRecording).toHaveBeenCalled())
  // The recording is stored as under way, and this window still holds its lock, so listing must
  // not take it over yet.
  expect(await listOutboxVoices('chat')).toEqual([])
  // The next import creates the modules anew, with their own locks and URLs but the same stored
  // data, just as a newly opened page would.
  vi.resetModules()
  const nextRun = await import('./voiceOutbox')
  await waitFor(async () => expect(await nextRun.listOutboxVoices('chat')).toMatchObject([{ duration: 9 }]))
})

// The parameter is the user id that is stored when the 401 arrives.
test.each(['', 'ann'])('a recording is kept for the next sign-in if the session has expired', async (userId) => {
  // The user may have been signed out already, by the response to another request.
  uploadVoiceRecording.mockImplementationOnce(async () => {
    localStorage.setItem('userId', userId)
    throw new ApiError('登录已失效', 401)
  })
  const { result } = renderHook(useChat)
  await act(() => result.current.sendAudio(recording(8)))
  // Signs in again before the outbox is read, because only entries of the current user are listed.
  localStorage.setItem('userId', 'ann')
  vi.resetModules()
  const nextRun = await import('./voiceOutbox')
  await waitFor(async () => expect(await nextRun.listOutboxVoices('chat')).toMatchObject([{ duration: 8 }]))
})

test('queued recordings are sent only when the microphone is closed, and before the new recording', async () => {
  setLink('offline')
  const { result } = renderHook(useChat)
  await act(() => result.current.sendAudio(recording(1)))
  const speaker = {}
  openMicrophone(speaker)
  // The replay starts and registers itself, but then waits in `whenMicrophoneCloses`.
  await tellLink('online')
  await act(() => new Promise((resolve) => setTimeout(resolve, 50)))
  expect(uploadVoiceRecording).not.toHaveBeenCalled()
  closeMicrophone(speaker)
  // The replay of recording 1 is still registered at this moment, so recording 2 is queued
  // although the device is online. It is sent in a later pass, which keeps the order.
  await act(() => result.current.sendAudio(recording(2)))
  await waitFor(() => expect(sendMessage).toHaveBeenCalledTimes(2))
  expect(
    vi.mocked(MessageApi.createVoice).mock.calls.map(([body]) => (body as { duration?: number }).duration),
  ).toEqual([1, 2])
  await waitFor(() => expect(result.current.messages.map(({ duration }) => duration)).toEqual([1, 2]))
})

test('a recording that the device ends during a reply is sent after the reply', async () => {
  const { result, rerender } = renderHook(useChat, { initialProps: true })
  // The recording goes into the outbox, and the replay requested for it does nothing yet because
  // the chat isn't idle.
  await act(() => result.current.sendAudio())
  expect([result.current.messages.length, uploadVoiceRecording.mock.calls.length]).toEqual([1, 0])
  // The chat becomes idle, which runs the effect that starts the replay.
  rerender(false)
  await waitFor(() => expect(sendMessage).toHaveBeenCalledOnce())
  expect(await listOutboxVoices('chat')).toEqual([])
})

test('the server’s copy of a voice message does not interrupt a slow transcription, and the text is still asked', async () => {
  // Holds the resolvers in the order in which `late` is called: `answers[0]` ends the recognition,
  // `answers[1]` the polishing.
  const answers: (() => void)[] = []
  const late = <T,>(answer: T) => new Promise<T>((resolve) => answers.push(() => resolve(answer)))
  vi.spyOn(AiApi, 'speechToText').mockReturnValue(late({ text: '嗯 明天体检' }))
  vi.spyOn(AiApi, 'polishVoiceText').mockReturnValue(late({ polishedText: '明天体检' }))
  const { result } = renderHook(() => useChat())
  const receive = (voiceText?: string) => {
    const copy: ChatMessage = { id: 'saved1', type: 'voice', role: 'user', content: '', voiceText }
    act(() => result.current.setMessages((messages) => mergeChatMessages(messages, [copy])))
  }
  let sending: Promise<unknown>
  act(() => void (sending = result.current.sendAudio()))
  await waitFor(() => expect(AiApi.speechToText).toHaveBeenCalled())
  // This copy has no text yet. Merging it must not replace the notice that recognition is running.
  receive()
  expect(result.current.messages[0]?.content).toBe('语音识别中...')
  answers[0]!()
  await waitFor(() => expect(AiApi.polishVoiceText).toHaveBeenCalled())
  // Now the copy has the recognized text, while the polished one is still on its way. The question
  // must nevertheless use the polished text.
  receive('嗯 明天体检')
  answers[1]!()
  await act(() => sending)
  expect(sendMessage).toHaveBeenCalledWith('saved1', '明天体检', expect.anything())
})

test('if the user edits the text while it is being polished, the edit stays and the old text is not asked', async () => {
  let polish: (answer: { polishedText: string }) => void = () => undefined
  vi.spyOn(AiApi, 'polishVoiceText').mockReturnValue(new Promise((resolve) => (polish = resolve)))
  const { result } = renderHook(() => useChat())
  let sending: Promise<unknown>
  act(() => void (sending = result.current.sendAudio()))
  // The recognized text is shown before polishing ends. The empty object stands for the
  // placeholder of the reply, which is still in the list.
  await waitFor(() => expect(result.current.messages).toMatchObject([{ content: '嗯 明天体检' }, {}]))
  act(() => result.current.setMessages((messages) => messages.map((each) => ({ ...each, content: '后天体检' }))))
  await act(async () => {
    polish({ polishedText: '明天体检' })
    await sending
  })
  // The polished text arrives after the edit and is dropped. `ask` sends no question for a message
  // that is reported as corrected.
  expect([result.current.messages[0]?.content, sendMessage.mock.calls]).toEqual(['后天体检', []])
})
