import { fireEvent, render, screen, waitFor } from '@testing-library/react'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { ProjectConversationApi } from '@/services/ProjectConversationApi'
import { ProjectsApi } from '@/services/ProjectsApi'
import { createTestServer } from '../../../../server/testServer'
import { ProjectConversationPage } from './ProjectConversationPage'

const server = createTestServer()
afterEach(() => server.dispose())

async function open(prompt: string) {
  appLogger.enableConsoleLog = false
  await signInTo(server)
  const project = await ProjectsApi.create({ name: '春游' })
  const { conversation } = await ProjectConversationApi.create(project.id, { prompt })
  window.history.replaceState(null, '', `/project-conversation?id=${conversation.id}`)
  const turns = async () => (await ProjectConversationApi.detail(conversation.id)).turns
  const states = async () => (await turns()).map(({ status }) => status)
  return { id: conversation.id, states }
}

test('a sent message stays and gets its reply, although loading the conversation failed after sending', async () => {
  const { id, states } = await open('写一页')
  await vi.waitFor(async () => {
    server.tick()
    expect(await states()).toEqual(['done'])
  })
  render(<ProjectConversationPage />)
  expect(await screen.findByText('写一页', { selector: '[data-message-id] *' })).toBeTruthy()
  const field = screen.getByRole('textbox', { name: '说说下一步需求' })
  server.fail({ method: 'GET', path: `/project-conversations/${id}`, status: 503, times: 1 })
  fireEvent.change(field, { target: { value: '标题改短一点' } })
  fireEvent.click(screen.getByTestId('chat-send-button'))
  expect(await screen.findByText('标题改短一点')).toBeTruthy()
  expect(await screen.findByRole('button', { name: '停止任务' })).toBeTruthy()
})

test('a conversation whose messages cannot be loaded is not shown as empty', async () => {
  await open('写一页')
  const end = server.fail({ path: '/messages', status: 503 })
  render(<ProjectConversationPage />)
  expect(await screen.findByText('对话消息没有取到')).toBeTruthy()
  expect(screen.queryByText(/还没有消息/)).toBeNull()
  end()
  fireEvent.click(screen.getByRole('button', { name: '重试' }))
  expect(await screen.findByText('写一页', { selector: '[data-message-id] *' })).toBeTruthy()
})

test('with a running and a queued turn, the stop button stops the running one', async () => {
  server.world.pace = 1
  const { id, states } = await open('写一页 #slow')
  await ProjectConversationApi.appendTurn(id, { prompt: '再写一页 #slow' })
  // Skips the time that the cloud PC needs to start.
  server.tick(Date.now() - 60_000)
  server.tick()
  expect(await states()).toEqual(['running', 'queued'])
  render(<ProjectConversationPage />)
  const stop = await screen.findByRole('button', { name: '停止任务' })
  await waitFor(async () => {
    // If an earlier test has just pressed the send button, this click is ignored as an accidental double tap. So the
    // test clicks until the turn is cancelled.
    fireEvent.click(stop)
    expect((await states())[0]).toBe('canceled')
  })
  server.tick()
  expect(await states()).toEqual(['canceled', 'running'])
})
