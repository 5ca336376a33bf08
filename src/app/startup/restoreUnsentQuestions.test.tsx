import { renderHook, waitFor } from '@testing-library/react'
import { markChatDraftSending, readChatDraft, setUnsentTextsAside } from '@/chat/engine/drafts/chatDrafts'
import { useChatHistory } from '@/chat/engine/history/useChatHistory'
import { signInTo } from '@/core/session/testSession'
import { MessageApi } from '@/services/MessageApi'
import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import { ProjectsApi } from '@/services/ProjectsApi'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'
import { createTestServer } from '../../../server/testServer'
import { restoreUnsentQuestions } from './restoreUnsentQuestions'

const server = createTestServer()
afterEach(() => {
  vi.useRealTimers()
  server.dispose()
})

test('a message that a task or project had received before the browser was killed is not returned to the composer', async () => {
  await signInTo(server)
  const request = { title: '周报', draftSessionId: '', skipUserMessage: false, idempotencyKey: 'k' }
  const { job } = await RemoteJobsApi.create({ ...request, prompt: '写成周报\n\n--- 技能：MG 动画' })
  await RemoteJobsApi.sendMessage(job.id, { content: '加一张表' }, async () => false)
  const project = await ProjectsApi.create({ name: '春游' })
  const { conversation } = await ProjectConversationApi.create(project.id, { prompt: '写一页' })
  const places = ['task:new', `chat:task:${job.id}`, `chat:project:${conversation.id}`]
  const backAfter = async (...texts: string[]) => {
    places.forEach((place, at) => markChatDraftSending(place, texts[at]!, ['海边.jpg']))
    setUnsentTextsAside()
    await restoreUnsentQuestions()
    return places.map((place) => readChatDraft(place)?.text)
  }
  expect(await backAfter('写成周报', '加一张表', '写一页')).toEqual([undefined, undefined, undefined])
  vi.setSystemTime(Date.now() + 60_000)
  const stored = { content: '照这张写', source: 'chat' }
  for (const sessionId of [`task:${job.id}`, `project:${conversation.id}`])
    await MessageApi.createText({ ...stored, sessionId })
  // The task and the project have stored the message "照这张写", but the app was closed before it could start the work.
  // So the message returns to their composers.
  expect(await backAfter('写成周报', '照这张写', '照这张写')).toEqual([undefined, '照这张写', '照这张写'])
  expect(await backAfter('写成月报', '加一张图', '写两页')).toEqual(['写成月报', '加一张图', '写两页'])
})

test('a question that the server received just after the chat had loaded its messages is shown at once', async () => {
  await signInTo(server)
  // On this page, the chat doesn't ask the server for new messages regularly.
  window.history.pushState(null, '', '/goals')
  const { result } = renderHook(() => useChatHistory({ sessionId: 'chat' }))
  await waitFor(() => expect(result.current.isInitializing).toBe(false))
  await MessageApi.createText({ content: '在吗', source: 'chat' })
  markChatDraftSending('chat:chat', '在吗')
  setUnsentTextsAside()
  await restoreUnsentQuestions()
  await waitFor(() => expect(result.current.messages.map(({ content }) => content)).toContain('在吗'))
})
