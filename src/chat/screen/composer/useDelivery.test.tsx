import { act, renderHook } from '@testing-library/react'
import { useChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import type { Conversation } from '@/chat/engine/Conversation'
import { markChatDraftSending, onChatDraftRestore, readChatDraft, saveChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { useMessageEditActions } from '@/chat/engine/send/useMessageEditActions'
import type { ChatMessage } from '@/chat/engine/types'
import { ApiError } from '@/core/http/ApiError'
import { createComposerText } from './composerText'
import { useDelivery } from './useDelivery'

const messages = [{ id: 'm1', type: 'text', role: 'user', content: '明天体检' }] as Conversation['messages']

/** The user typed a text, then started to edit an earlier message, and has changed its text. */
function writeAnew(fields: Partial<Conversation>) {
  const conversation: Conversation = { key: 'chat', messages, isInitializing: false, send: vi.fn(), ...fields }
  const composer = createComposerText()
  const { setText, focus } = composer.getState()
  const { result } = renderHook(() => {
    const edits = useMessageEditActions({ messages, setInput: setText, focus })
    const attachments = useChatAttachments([])
    return { edits, ...useDelivery({ conversation, composer, edits, attachments, skillSlugs: [], draftKey: 'chat' }) }
  })
  act(() => setText('先前写的'))
  act(() => result.current.edits.handleStartEdit('m1'))
  act(() => setText('后天体检'))
  const state = () => [composer.getState().text, result.current.edits.editingMessageId]
  return { result, state }
}

test('a voice message sent while an earlier message is edited leaves the edit open', async () => {
  const sendVoice = vi.fn<NonNullable<Conversation['sendVoice']>>(async (_, { onShown }) => onShown?.())
  const { result, state } = writeAnew({ sendVoice })
  await act(() => result.current.sendVoice({ blob: new Blob(['sound']), url: 'blob:1', duration: 3 }))
  expect(sendVoice).toHaveBeenCalledOnce()
  expect(state()).toEqual(['后天体检', 'm1'])
})

test('an edit that fails stays open, and the next attempt edits the same message', async () => {
  const editMessage = vi.fn<NonNullable<Conversation['editMessage']>>(async () => undefined)
  editMessage.mockRejectedValueOnce(new Error('断了'))
  const send = vi.fn()
  const { result, state } = writeAnew({ editMessage, send })
  await act(async () => result.current.send())
  expect(state()).toEqual(['后天体检', 'm1'])
  await act(async () => result.current.send())
  expect(state()).toEqual(['先前写的', null])
  expect([editMessage.mock.calls, send.mock.calls]).toEqual([Array(2).fill(['m1', '后天体检']), []])
})

test('when the edited message no longer exists, its new text can be sent as a new message', async () => {
  const gone = new ApiError('消息不存在', 404)
  const { result, state } = writeAnew({ editMessage: () => Promise.reject(gone) })
  await act(async () => result.current.send())
  expect(state()).toEqual(['先前写的\n\n后天体检', null])
})

test('a failed video and its error reply are removed when it is sent again, unless its caption exists nowhere else', async () => {
  const failed = { id: 'video-temp-1', type: 'video', role: 'user', content: '看这段', error: true }
  const refusal = { id: 'bot-temp-1', type: 'bot', role: 'assistant', content: '', error: true }
  const deleteMessage = vi.fn(async () => undefined)
  const composer = createComposerText()
  const { setText, focus } = composer.getState()
  const send: Conversation['send'] = async ({ files = [], onShown }) => {
    onShown?.()
    setText('下一句')
    return { isTextLost: true, attachmentIds: files.map(({ id }) => id), messageIds: [failed.id] }
  }
  const shown = [failed, refusal] as Conversation['messages']
  const conversation: Conversation = { key: 'chat', messages: shown, isInitializing: false, send, deleteMessage }
  const { result } = renderHook(() => {
    const edits = useMessageEditActions({ messages, setInput: setText, focus })
    const attachments = useChatAttachments([])
    const delivery = useDelivery({ conversation, composer, edits, attachments, skillSlugs: [], draftKey: 'video' })
    return { attachments, ...delivery }
  })
  act(() => setText('看这段'))
  act(() => result.current.attachments.addPicked([new File(['x'], '海.mp4', { type: 'video/mp4' })]))
  const stop = onChatDraftRestore('video', () => false)
  await act(async () => result.current.send())
  await act(async () => result.current.send())
  stop()
  expect(deleteMessage).not.toHaveBeenCalled()
  act(() => setText('看这段'))
  await act(async () => result.current.send())
  expect(deleteMessage.mock.calls).toEqual([[failed.id], [refusal.id]])
})

test('the stored draft names the picture that is no longer in the composer', async () => {
  const send = vi.fn<Conversation['send']>(async ({ onShown }) => onShown?.())
  const conversation: Conversation = { key: 'task', messages: [], isInitializing: false, send }
  const composer = createComposerText()
  const { setText, focus } = composer.getState()
  const { result } = renderHook(() => {
    const edits = useMessageEditActions({ messages, setInput: setText, focus })
    const attachments = useChatAttachments([])
    const delivery = useDelivery({ conversation, composer, edits, attachments, skillSlugs: [], draftKey: 'task' })
    return { attachments, ...delivery }
  })
  act(() => setText('照这张写'))
  act(() => result.current.attachments.addPicked([new File(['x'], '海边.jpg', { type: 'image/jpeg' })]))
  markChatDraftSending('task', '照这张写')
  await act(async () => result.current.send())
  expect(readChatDraft('task')).toMatchObject({ text: '照这张写', sending: true, files: ['海边.jpg'] })
})

test.each([
  ['is shown in no list', true],
  ['was in the field of a page that was left', false],
])('a failed text that %s comes back, whatever was written since', async (_, isShown) => {
  const composer = createComposerText('等等')
  const { setText, focus } = composer.getState()
  const send: Conversation['send'] = async ({ onShown }) => {
    if (isShown) {
      onShown?.()
      setText('先做这个')
    } else {
      unmount()
      saveChatDraft('task', '先做这个')
    }
    return { isTextLost: true, isFailureShown: true }
  }
  const conversation: Conversation = { key: 'task', messages: [], isInitializing: false, send }
  const { result, unmount } = renderHook(() => {
    const edits = useMessageEditActions({ messages, setInput: setText, focus })
    const attachments = useChatAttachments([])
    return useDelivery({ conversation, composer, edits, attachments, skillSlugs: [], draftKey: 'task' })
  })
  const takeBack = vi.fn()
  const stop = onChatDraftRestore('task', takeBack)
  await act(async () => result.current.send())
  stop()
  expect(takeBack).toHaveBeenCalledWith('等等', true)
})

test('a text that had reached the server after all is removed from the composer, with its quote', async () => {
  const composer = createComposerText()
  const { setText, focus } = composer.getState()
  const send: Conversation['send'] = async ({ onShown }) => {
    onShown?.()
    return { isTextLost: true, isFailureShown: true, messageIds: ['m2'] }
  }
  const heard = [...messages, { id: 'm2', type: 'text', role: 'user', content: '几点' }] as Conversation['messages']
  const { result, rerender } = renderHook(
    (shown) => {
      const conversation: Conversation = { key: 'chat', messages: shown, isInitializing: false, send }
      const edits = useMessageEditActions({ messages: shown, setInput: setText, focus })
      const attachments = useChatAttachments([])
      const options = { conversation, composer, edits, attachments, skillSlugs: [], draftKey: 'late' }
      return { edits, ...useDelivery(options) }
    },
    { initialProps: messages },
  )
  const stop = onChatDraftRestore('late', setText)
  act(() => setText('几点'))
  act(() => result.current.edits.handleQuote({ id: 'm1', type: 'text', content: '明天体检' }))
  await act(async () => result.current.send())
  stop()
  const waiting = () => [composer.getState().text, result.current.edits.quotedMessage?.id]
  expect(waiting()).toEqual(['几点', 'm1'])
  rerender(heard)
  expect(waiting()).toEqual(['', undefined])
})

/** The state after a reload: the field has the same text as a failed message. */
function reload(fields: Partial<Conversation> = {}) {
  const own = { id: 'user-temp-1', type: 'text', role: 'user', content: '几点' } as const
  const failed: ChatMessage = { ...own, error: true, turnId: 't1' }
  const composer = createComposerText()
  composer.getState().setText('几点')
  const hook = renderHook(
    (messages: ChatMessage[]) => {
      const conversation: Conversation = { key: 'chat', messages, isInitializing: false, send: vi.fn(), ...fields }
      const edits = useMessageEditActions({ messages, setInput: composer.getState().setText, focus: vi.fn() })
      const attachments = useChatAttachments([])
      const options = { conversation, composer, edits, attachments, skillSlugs: [], draftKey: 'reloaded' }
      return { edits, attachments, ...useDelivery(options) }
    },
    { initialProps: [failed] },
  )
  const heard: ChatMessage = { ...own, id: 'm2', rowId: own.id }
  return { ...hook, heard, ...composer.getState(), text: () => composer.getState().text }
}

test('after a reload too, a text that had reached the server is removed from the composer; typed once more, it stays', () => {
  const { rerender, heard, text, setText } = reload()
  expect(text()).toBe('几点')
  rerender([heard])
  expect(text()).toBe('')
  setText('几点')
  rerender([heard, { id: 'm3', type: 'text', role: 'assistant', content: '三点' }])
  expect(text()).toBe('几点')
})

test('a failed question that is sent again after a reload keeps its turn id', async () => {
  const send = vi.fn<Conversation['send']>(async () => undefined)
  const { result } = reload({ send })
  await act(async () => result.current.send())
  expect(send.mock.calls[0]![0]).toMatchObject({ text: '几点', turnId: 't1' })
})

test('a failed file that is sent again after a reload is no longer shown as failed', async () => {
  const deleteMessage = vi.fn(async () => undefined)
  const { result, rerender, setText } = reload({ deleteMessage })
  setText('')
  act(() => result.current.attachments.addPicked([new File(['x'], '账单.txt')]))
  const pendingIds = result.current.attachments.waiting.files.map(({ id }) => id)
  rerender([{ id: 'file-batch-1', type: 'file', role: 'user', content: '账单.txt', error: true, pendingIds }])
  await act(async () => result.current.send())
  expect(deleteMessage.mock.calls).toEqual([['file-batch-1']])
})

test.each([
  ['is removed when the new text is sent', '几点', ['几点开会'], 1],
  ['is removed when the new text is sent together with another one', '带伞', ['几点开会\n\n带伞'], 1],
  ['stays if the field was emptied meanwhile', '几点', ['', '晚安'], 0],
])('a failed question that is edited %s', async (_, before, written, times) => {
  const deleteMessage = vi.fn(async () => undefined)
  const { result, setText } = reload({ deleteMessage })
  setText(before)
  act(() => result.current.edits.handleStartEdit('user-temp-1'))
  written.forEach(setText)
  await act(async () => result.current.send())
  expect(deleteMessage).toHaveBeenCalledTimes(times)
})
