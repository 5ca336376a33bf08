import { act, renderHook } from '@testing-library/react'
import { useChatAttachments } from '@/chat/engine/attachments/useChatAttachments'
import type { Conversation } from '@/chat/engine/Conversation'
import { useMessageEditActions } from '@/chat/engine/send/useMessageEditActions'
import { createComposerText } from './composerText'
import { useDelivery } from './useDelivery'

test('whoever speaks while writing an earlier message anew goes on writing it', async () => {
  const sendVoice = vi.fn<NonNullable<Conversation['sendVoice']>>(async (_, { onShown }) => onShown?.())
  const messages = [{ id: 'm1', type: 'text', role: 'user', content: '明天体检' }] as Conversation['messages']
  const conversation: Conversation = { key: 'chat', messages, isInitializing: false, send: vi.fn(), sendVoice }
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
  await act(() => result.current.sendVoice({ blob: new Blob(['sound']), url: 'blob:1', duration: 3 }))
  expect(sendVoice).toHaveBeenCalledOnce()
  expect([composer.getState().text, result.current.edits.editingMessageId]).toEqual(['后天体检', 'm1'])
})
