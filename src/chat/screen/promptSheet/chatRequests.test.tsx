/*
 * Checks how suggested prompts, messages and shared texts from other places reach a chat, first
 * with the hook alone, then with the whole chat view and the prompt sheet. The requests travel
 * through module-level stores, which the tests fill before or after a chat is mounted. Delivery is
 * read from the composer's text, the calls to the send functions and what remains in the stores.
 * The chats built by the two helpers run in strict mode, whose doubled effects would reveal a
 * message that is sent twice.
 */
import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { StrictMode, useState } from 'react'
import { useChatShareImportStore } from '@/chat/engine/attachments/shareImportStores'
import type { Conversation } from '@/chat/engine/Conversation'
import { readChatDraft } from '@/chat/engine/drafts/chatDrafts'
import { ChatView } from '@/chat/screen/ChatView'
import { launchAssistantPrompt, useAssistantLaunchStore } from '@/chat/screen/promptSheet/assistantLaunch'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { createTestServer } from '../../../../server/testServer'
import { AssistantPromptSheetHost } from './AssistantPromptSheetHost'
import { queueChatHandoff, useChatHandoffStore, type ChatHandoff } from './chatHandoff'
import { useChatRequests } from './useChatRequests'

const send = vi.fn<(message: ChatHandoff) => void>()

/**
 * The initial text ends in a space and a line break, which shows whether the text is trimmed when
 * a prompt is added and left alone otherwise. `isReady` can be changed later through `rerender`,
 * while `isShown` is fixed for the mount.
 */
function chat(options: { isReady?: boolean; isShown?: boolean } = {}) {
  const { isReady = true, isShown = true } = options
  const useChat = (ready: boolean) => {
    const [input, setInput] = useState('写到一半 \n')
    const focusSignal = useChatRequests({ enabled: true, sessionId: 'chat', isReady: ready, setInput, send })
    return { input, focusSignal }
  }
  return renderHook(useChat, {
    initialProps: isReady,
    wrapper: ({ children }) => (
      <StrictMode>
        <PageActivityProvider active={isShown}>{children}</PageActivityProvider>
      </StrictMode>
    ),
  })
}
/**
 * `useChatHandoff` sends from a timer without a delay. Waiting a few milliseconds inside `act`
 * lets that timer fire and the resulting state updates be applied.
 */
const turn = () => act(() => new Promise((resolve) => setTimeout(resolve, 5)))

test('a suggested prompt is added once after the user’s text, and waits until a chat is shown', async () => {
  launchAssistantPrompt(' 换个主题 ')
  // The hidden chat must leave the launch pending, or the chat mounted after it would have nothing
  // to take.
  const hidden = chat({ isShown: false })
  await turn()
  expect(hidden.result.current.input).toBe('写到一半 \n')
  const { result } = chat()
  await waitFor(() => expect(result.current).toEqual({ input: '写到一半\n\n换个主题', focusSignal: 1 }))
  expect(useAssistantLaunchStore.getState().pending).toBeNull()
  // Some pages suggest the same prompt each time they are opened. It must not be added again.
  launchAssistantPrompt('换个主题')
  // The text already contains the prompt and stays as it is, but the focus signal still rises from
  // 1 to 2.
  await waitFor(() => expect(result.current).toEqual({ input: '写到一半\n\n换个主题', focusSignal: 2 }))
})

test('a message from another page is sent once, by the chat it is meant for, when that is ready', async () => {
  expect(queueChatHandoff({ prompt: ' \n' })).toBe(false)
  // This message is first in the queue but meant for another session. It must not hold up the
  // later one for `chat`.
  queueChatHandoff({ prompt: '别处', targetSessionId: 'diary:1' })
  const { rerender, result } = chat({ isReady: false })
  await turn()
  expect(useChatHandoffStore.getState().waiting[0]?.prompt).toBe('别处')
  // Without a target the message goes to the default session, which is the one this hook serves.
  act(() => void queueChatHandoff({ prompt: '这里' }))
  await turn()
  expect(send).not.toHaveBeenCalled()
  rerender(true)
  await waitFor(() => expect(send.mock.calls.map(([{ prompt }]) => prompt)).toEqual(['这里']))
  expect(result.current.input).toBe('写到一半 \n')
})

/**
 * An idle, loaded and empty conversation under the default session's key; each test overrides only
 * the fields it needs.
 */
const conversation = (fields: Partial<Conversation>): Conversation => ({
  key: 'chat',
  messages: [],
  isInitializing: false,
  send: async () => undefined,
  ...fields,
})
/**
 * The spread makes a new conversation object at each call, so `rerender` passes a changed prop
 * even if the fields are the same.
 */
const chatView = (shown: Conversation) => (
  <StrictMode>
    <ChatView conversation={{ ...shown }} takesRequests showHeader={false} />
  </StrictMode>
)

test('a voice message from another page is sent once with its attachments and skills, after the text beside it', async () => {
  // Texts and recordings go into one list, so the expectation also checks their order.
  const said: unknown[] = []
  const shown = conversation({
    send: async ({ text, references }) => void said.push([text, references]),
    sendVoice: async (recording, { references, skillSlugs }) => void said.push([recording, references, skillSlugs]),
    uploadVoice: vi.fn(),
  })
  const voice = { blob: new Blob(['a']), url: 'blob:a', duration: 2 }
  const references = [
    { fileId: '1', type: 'file', url: '', filename: 'a.txt', mimeType: 'text/plain', size: 1 },
  ] as const
  expect(queueChatHandoff({ prompt: '我的问题是：', voice, references, skillSlugs: ['data-report'] })).toBe(true)
  const { rerender } = render(chatView(shown))
  await turn()
  rerender(chatView(shown))
  await turn()
  // The text goes out without the attachments; these and the skills accompany the recording.
  expect(said).toEqual([
    ['我的问题是：', undefined],
    [voice, references, ['data-report']],
  ])
})

test('messages from other pages are shown as waiting during a reply, then sent one after the other', async () => {
  const said: string[] = []
  // Each send puts the resolver of its own promise here, so the test decides when a message counts
  // as sent.
  let arrive: () => void = () => undefined
  const send = ({ text }: { text: string }) => {
    said.push(text)
    return new Promise<void>((resolve) => {
      arrive = resolve
    })
  }
  const shown = conversation({ isReplying: true, send })
  const { rerender } = render(chatView(shown))
  act(() => void queueChatHandoff({ prompt: '第一句', draftKey: 'page' }))
  act(() => void queueChatHandoff({ prompt: '第二句', draftKey: 'page' }))
  const seen = () => ['第一句', '第二句'].filter((words) => screen.queryByText(words))
  expect([seen(), said]).toEqual([['第一句', '第二句'], []])
  rerender(chatView({ ...shown, isReplying: false }))
  await turn()
  expect(said).toEqual(['第一句'])
  // Only when the first send has finished may the second begin.
  await act(async () => arrive())
  await turn()
  // The second message is no longer listed although its send is still open, because the list shows
  // only `waiting`.
  expect([seen(), said]).toEqual([[], ['第一句', '第二句']])
  // The first message has been sent. If the app is closed now, only the second one returns to the composer.
  expect(readChatDraft('held/page')?.text).toBe('第二句')
  await act(async () => arrive())
})

test('text shared from other apps waits while a chat about a diary is shown', async () => {
  useChatShareImportStore.getState().pushPendingText('一篇文章')
  const { rerender } = render(chatView(conversation({ key: 'diary:1' })))
  await turn()
  expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('')
  // The same view now has the default key, so the text that was left in the store goes into the
  // composer.
  rerender(chatView(conversation({})))
  await turn()
  expect(screen.getByRole<HTMLTextAreaElement>('textbox').value).toBe('一篇文章')
})

test('on other pages a suggested prompt opens a chat in a sheet, each time with the latest prompt', async () => {
  const server = createTestServer()
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  // The host leaves a launch pending on "/", so the path must be a different one before the first
  // prompt.
  window.history.pushState(null, '', '/goals')
  render(<AssistantPromptSheetHost />)
  const words = () => screen.getByRole<HTMLTextAreaElement>('textbox').value
  act(() => launchAssistantPrompt('第一句'))
  await waitFor(() => expect(words()).toBe('第一句'))
  // The field still holds the first prompt unchanged, so the second replaces it and isn't added
  // below.
  act(() => launchAssistantPrompt('第二句'))
  await waitFor(() => expect(words()).toBe('第二句'))
  expect(useAssistantLaunchStore.getState().pending).toBeNull()

  // The user has changed the second prompt. The third one must not replace this text, but is added below it.
  fireEvent.change(screen.getByRole('textbox'), { target: { value: '第二句，膝盖还疼' } })
  // Gives the edited text time to be stored as a draft. The next launch remounts the chat under a
  // new key, and its initial text is built from that draft.
  await act(() => new Promise((resolve) => setTimeout(resolve, 350)))
  act(() => launchAssistantPrompt('第三句'))
  await waitFor(() => expect(words()).toBe('第二句，膝盖还疼\n\n第三句'))

  // A text that is still being sent doesn't return to the field.
  server.fail({ path: '/ai/chat', delay: 1_000 })
  // The delayed answer keeps the draft marked as sending, so `initialTextFor` ignores it and the
  // fourth prompt stands alone.
  fireEvent.click(screen.getByTestId('chat-send-button'))
  act(() => launchAssistantPrompt('第四句'))
  await waitFor(() => expect(words()).toBe('第四句'))

  act(() => window.history.pushState(null, '', '/'))
  expect(screen.queryByRole('dialog')).toBeNull()
  // No chat is mounted on "/" in this test, so the launch that the host passes over stays in the
  // store.
  act(() => launchAssistantPrompt('在首页'))
  expect([screen.queryByRole('dialog'), useAssistantLaunchStore.getState().pending?.prompt]).toEqual([null, '在首页'])
})
