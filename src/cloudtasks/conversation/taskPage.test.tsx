import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import { toast } from 'sonner'
import { clearAuthSession, saveAuthSession } from '@/auth/sessionRecord'
import { chatScopeKey } from '@/chat/engine/scopeKeys'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { clearAtSessionEnd } from '@/core/session/sessionEnd'
import { ProposalsApi } from '@/services/ProposalsApi'
import { RemoteJobsApi } from '@/services/RemoteJobsApi'
import { createTestServer } from '../../../server/testServer'
import { buildQuestionAnswers, initialQuestionDrafts } from '../ask/questionAnswers'
import { useRemoteJobProposals } from '../ask/useRemoteJobProposals'
import { forkVersionOnce } from '../files/forkVersionOnce'
import { readQuickTasks, saveQuickTask } from '../quick/quickTasks'
import { textTurn } from '../sending/textTurn'
import { deleteTask } from '../thread/deleteTask'
import { countPendingMessages } from '../thread/pendingMessages'
import { turnQueueOf } from '../thread/turnQueueOf'
import { RemoteJobChatPage } from './RemoteJobChatPage'
import { submitRequirement } from './submitRequirement'
import { TaskFeed, taskSession } from './TaskFeed'

const server = createTestServer()
server.world.pace = 1
let userId: string
let phone = 13400000000

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  vi.stubGlobal('fetch', (...request: Parameters<typeof fetch>) => server.fetch(...request))
  const { token, user } = await server.signIn(String((phone += 1)))
  userId = user.id
  localStorage.setItem('userId', userId)
  saveAuthSession(token, user)
  apiClient.setToken(token)
})
afterEach(() => {
  server.dispose()
  vi.restoreAllMocks()
})

async function create(prompt: string): Promise<string> {
  const request = { title: prompt, prompt, draftSessionId: '', skipUserMessage: false, idempotencyKey: prompt }
  return (await RemoteJobsApi.create(request)).job.id
}
/** Creates a task and waits until its first round is done. */
async function createDone(prompt: string): Promise<string> {
  const id = await create(prompt)
  server.tick()
  server.tick(Date.now() + 60_000)
  await vi.waitFor(async () => expect((await RemoteJobsApi.getThread(id)).latest.status).toBe('done'))
  return id
}
const rounds = async (id: string) => (await RemoteJobsApi.getThread(id)).jobs!.length

test('polling without changes renders nothing, even if file URLs are signed anew, and a late response is ignored', async () => {
  const id = await createDone('写一页')
  const feed = new TaskFeed(id)
  await feed.refresh()
  const draw = vi.fn()
  const { messages } = feed.store.getState()
  expect(messages?.at(-1)?.type).toBe('file')
  feed.store.subscribe(draw)
  vi.setSystemTime(Date.now() + 5_000)
  await feed.pollThread()
  await feed.pollMessages()
  expect(draw).not.toHaveBeenCalled()

  const end = server.fail({ path: `/remote-jobs/${id}/thread`, delay: 60, times: 1 })
  const late = feed.pollThread()
  await RemoteJobsApi.retry(id)
  await feed.refresh()
  const { thread } = feed.store.getState()
  await late
  end()
  expect(feed.store.getState().thread).toBe(thread)
  expect(thread?.jobs).toHaveLength(2)
  vi.useRealTimers()
})

test('a task opens from the cache, unless it was deleted', async () => {
  const id = await createDone('写一页')
  const feed = new TaskFeed(id)
  await feed.refresh()
  feed.close()
  await RemoteJobsApi.setArchived(id, true)
  server.fail({ path: '/remote-jobs', drop: true, times: 1 })
  const again = new TaskFeed(id)
  await again.open()
  expect(again.store.getState()).toMatchObject({ thread: { root: { id }, jobs: [{ id }] }, isFresh: false })

  turnQueueOf(chatScopeKey({ sessionId: taskSession(id) })).add(
    textTurn({ id: 'a', content: '再短一点', attachments: [] }),
  )
  await deleteTask(id)
  expect(countPendingMessages(userId)).toBe(0)
  // The task was deleted from a list, and the device is offline now.
  server.fail({ path: '/remote-jobs', drop: true, times: 1 })
  const offline = new TaskFeed(id)
  await offline.open()
  expect(offline.store.getState().thread).toBeUndefined()
  await again.refresh()
  again.close()
  const back = new TaskFeed(id)
  await back.open()
  expect(back.store.getState()).toMatchObject({ thread: undefined, isGone: true })
})

test('after its deletion a task closes its page, even if polling finds out first that the task is gone', async () => {
  const id = await createDone('写一页')
  window.history.replaceState(null, '', `/tasks/detail?id=${id}`)
  vi.spyOn(RemoteJobsApi, 'remove').mockImplementation(async () => {
    await apiClient.delete(`/remote-jobs/${id}`)
    await screen.findByText('这个任务已经不在了', {}, { timeout: 5_000 })
  })
  render(<RemoteJobChatPage />)
  fireEvent.click(await screen.findByRole('button', { name: '更多操作' }))
  fireEvent.click(await screen.findByRole('menuitem', { name: '删除任务' }))
  fireEvent.click(await screen.findByRole('button', { name: '删除' }))
  await waitFor(() => expect(window.location.pathname).toBe('/tasks'), { timeout: 5_000 })
})

test('a message whose response was lost starts only one round', async () => {
  const id = await createDone('写一页')
  const feed = new TaskFeed(id)
  await feed.refresh()
  const say = (content: string) => submitRequirement(feed, id, { content, attachments: [], skipUserMessage: false })
  const lose = { method: 'POST', path: `/remote-jobs/${id}/messages`, drop: true, times: 1 }
  server.fail({ ...lose, applied: true })
  await say('再写一页')
  expect(await rounds(id)).toBe(2)

  // The check whether the message has arrived fails too: the user gets the text back and sends it again.
  server.fail({ ...lose, applied: true })
  const noLink = server.fail({ method: 'GET', path: `/remote-jobs/${id}/thread`, drop: true })
  await expect(say('加一张表')).rejects.toThrow()
  noLink()
  await say('加一张表')
  await say('加一张表')
  // The page was closed before the response came. The next page finds the message in the queue and sends it again.
  for (const page of [feed, new TaskFeed(id)])
    await submitRequirement(page, id, { content: '加一页', attachments: [], skipUserMessage: false }, { id: 'waiting' })
  const { steerings } = await RemoteJobsApi.getThread(id)
  expect(steerings).toHaveLength(3)
})

test('a fork whose response was lost is created only once, also when the user tries again', async () => {
  const id = await createDone('写一页')
  const lose = { method: 'POST', path: `/remote-jobs/${id}/fork`, drop: true, applied: true, times: 1 }
  const count = async () => (await RemoteJobsApi.list()).jobs.length
  server.fail(lose)
  const forkId = await forkVersionOnce(id, { versionJobId: id, prompt: '换个开头' })
  expect([forkId === id, await count()]).toEqual([false, 2])

  server.fail(lose)
  const noLink = server.fail({ method: 'GET', path: '/remote-jobs', drop: true })
  const fork = { versionJobId: id, prompt: '换个结尾' }
  await expect(forkVersionOnce(id, fork)).rejects.toThrow()
  noLink()
  await forkVersionOnce(id, fork)
  expect(await count()).toBe(3)

  // The user already has the task from the second attempt, so the same request now asks for another one. The
  // request doesn't reach the server, so the call must fail instead of returning the earlier task.
  server.fail({ ...lose, applied: false })
  await expect(forkVersionOnce(id, fork)).rejects.toThrow()
  expect(await count()).toBe(3)
})

test('a quick task sends its request once, only to its own task, and disappears with it', async () => {
  const [id, other] = [await createDone('写一页'), await createDone('写两页')]
  const quick = saveQuickTask({ rootJobId: id, title: '再来', prompt: '再写一页' })!
  const open = (taskId: string) => {
    window.history.replaceState(null, '', `/tasks/detail?id=${taskId}&quickTask=${quick.id}`)
    return render(<RemoteJobChatPage />)
  }
  const { unmount } = open(other)
  await waitFor(() => expect(window.location.search).toBe(`?id=${other}`))
  unmount()
  open(id)
  await waitFor(async () => expect(await rounds(id)).toBe(2))
  expect(window.location.search).toBe(`?id=${id}`)
  expect(await rounds(other)).toBe(1)
  saveQuickTask({ rootJobId: other, title: '两页', prompt: '再写两页' })
  // As another device does it.
  await apiClient.delete(`/remote-jobs/${other}`)
  open(other)
  await waitFor(() => expect(readQuickTasks()).toEqual([quick]))
})

test('a quick task is refused, without a success message, while its task waits for answers', async () => {
  const id = await create('写一页 #ask')
  server.tick(Date.now() - 20_000)
  const quick = saveQuickTask({ rootJobId: id, title: '再来', prompt: '再写一页' })!
  const [told, refused] = [vi.spyOn(toast, 'success'), vi.spyOn(toast, 'error')]
  window.history.replaceState(null, '', `/tasks/detail?id=${id}&quickTask=${quick.id}`)
  render(<RemoteJobChatPage />)
  await waitFor(() => expect(refused).toHaveBeenCalledWith('请先回答上方的问题，确认后任务继续执行'))
  expect(told).not.toHaveBeenCalled()
})

test('the question sheet also opens over the files, demands all answers and keeps them after a failure', async () => {
  const id = await create('写一页 #ask')
  server.tick(Date.now() - 20_000)
  window.history.replaceState(null, '', `/tasks/detail?id=${id}&view=workspace`)
  render(<RemoteJobChatPage />)
  const submit = await screen.findByRole<HTMLButtonElement>('button', { name: '确认并继续执行' })
  fireEvent.click(screen.getByRole('radio', { name: '其他' }))
  expect(screen.getByText('还差 1 个必填问题')).toBeTruthy()
  expect(submit.disabled).toBe(true)
  expect(screen.queryByPlaceholderText(/可留空/)).toBeNull()
  fireEvent.change(screen.getByLabelText('其他回答：人名'), { target: { value: '只写姓' } })
  server.fail({ path: `/remote-jobs/${id}/question-reply`, status: 409, times: 1 })
  fireEvent.click(submit)
  expect(await screen.findByRole('alert')).toBeTruthy()
  fireEvent.click(await screen.findByRole('button', { name: '确认并继续执行' }))
  fireEvent.click(await screen.findByRole('button', { name: '已确认 2 项 · 任务继续执行中' }))
  expect(screen.getByText('只写姓')).toBeTruthy()
})

test('if another device answers first, what the user has written moves into the composer', async () => {
  const id = await create('写一页 #ask')
  server.tick(Date.now() - 20_000)
  window.history.replaceState(null, '', `/tasks/detail?id=${id}`)
  render(<RemoteJobChatPage />)
  fireEvent.click(await screen.findByRole('radio', { name: '其他' }))
  fireEvent.change(screen.getByLabelText('其他回答：人名'), { target: { value: '只写姓' } })
  const { requestId, questions } = (await RemoteJobsApi.getThread(id)).pendingQuestion!
  await RemoteJobsApi.answerQuestion(id, requestId, buildQuestionAnswers(questions, initialQuestionDrafts(questions)))
  const composer = () => screen.getByLabelText<HTMLTextAreaElement>('执行中，可随时补充')
  await waitFor(() => expect(composer().value).toBe('只写姓'), { timeout: 5_000 })
  expect(screen.queryByRole('dialog')).toBeNull()
})

test('the question sheet does not open by itself while the user is typing', async () => {
  const id = await create('写一页 #ask')
  window.history.replaceState(null, '', `/tasks/detail?id=${id}`)
  render(<RemoteJobChatPage />)
  const field = await screen.findByRole('textbox')
  field.focus()
  fireEvent.change(field, { target: { value: '再加一张' } })
  server.tick(Date.now() - 20_000)
  const [card] = await screen.findAllByRole('button', { name: '去确认' })
  await new Promise((resolve) => setTimeout(resolve, 400))
  expect(screen.queryByRole('dialog')).toBeNull()
  fireEvent.click(card!)
  expect(await screen.findByRole('button', { name: '确认并继续执行' })).toBeTruthy()
})

test('a user who leaves a task with a queued message is told when it will be sent, but not when signing out', async () => {
  const id = await create('写一页 #slow')
  server.tick()
  const told = vi.spyOn(toast, 'info')
  const leaveWith = async (text: string) => {
    window.history.replaceState(null, '', `/tasks/detail?id=${id}`)
    const { unmount } = render(<RemoteJobChatPage />)
    fireEvent.change(await screen.findByRole('textbox'), { target: { value: text } })
    fireEvent.click(screen.getByTestId('chat-send-button'))
    await screen.findByText(/^待发送/)
    return unmount
  }
  const leave = await leaveWith('加一张表')
  leave()
  expect(told).toHaveBeenCalledExactlyOnceWith('还有 1 条待发送，回到这里才会发出')
  const signOut = await leaveWith('再加一张')
  clearAuthSession()
  signOut()
  expect(told).toHaveBeenCalledOnce()
})

test('after a reload, queued text is in the queue and not in the field; if its round has ended meanwhile, the user sends it', async () => {
  const id = await create('写一页 #slow')
  server.tick()
  window.history.replaceState(null, '', `/tasks/detail?id=${id}`)
  const { unmount } = render(<RemoteJobChatPage />)
  fireEvent.change(await screen.findByRole('textbox'), { target: { value: '加一张表' } })
  fireEvent.click(screen.getByTestId('chat-send-button'))
  await screen.findByText('本轮结束后自动发出')
  unmount()
  clearAtSessionEnd('drafts')
  await vi.waitFor(async () => {
    server.tick(Date.now() + 600_000)
    expect((await RemoteJobsApi.getThread(id)).latest.status).toBe('done')
  })

  render(<RemoteJobChatPage />)
  fireEvent.click(await screen.findByText('任务已结束，可立即发送'))
  expect(screen.getByRole('textbox', { hidden: true })).toHaveProperty('value', '')
  expect(await rounds(id)).toBe(1)
  fireEvent.click(await screen.findByRole('button', { name: '立即发送第 1 条待发送消息' }))
  await waitFor(() => expect(screen.queryByTestId('remote-job-pending')).toBeNull())
  expect(await rounds(id)).toBe(2)
})

test('submitted answers are shown as confirmed when only the response was lost', async () => {
  const id = await create('写一页 #ask')
  server.tick(Date.now() - 20_000)
  window.history.replaceState(null, '', `/tasks/detail?id=${id}`)
  render(<RemoteJobChatPage />)
  fireEvent.click(await screen.findByRole('radio', { name: '其他' }))
  fireEvent.change(screen.getByLabelText('其他回答：人名'), { target: { value: '只写姓' } })
  server.fail({ path: `/remote-jobs/${id}/question-reply`, applied: true, drop: true, times: 1 })
  fireEvent.click(screen.getByRole('button', { name: '确认并继续执行' }))
  expect(await screen.findByRole('button', { name: '已确认 2 项 · 任务继续执行中' })).toBeTruthy()
  expect(screen.queryByRole('alert')).toBeNull()
})

test('a recording that was refused while the task waited for answers is sent after them', async () => {
  const id = await create('写一页 #ask')
  server.tick(Date.now() - 20_000)
  window.history.replaceState(null, '', `/tasks/detail?id=${id}`)
  render(<RemoteJobChatPage />)
  const submit = await screen.findByRole('button', { name: '确认并继续执行' })
  const requirement = { content: '再加一张表', attachments: [], skipUserMessage: false }
  const recording = { id: 'a', displayMessages: [], isDue: true, prepare: async () => requirement, release: () => {} }
  act(() => turnQueueOf(chatScopeKey({ sessionId: taskSession(id) })).add(recording))
  expect(await screen.findByText('请先回答上方的问题，确认后任务继续执行')).toBeTruthy()
  fireEvent.click(submit)
  await waitFor(async () => expect((await RemoteJobsApi.getThread(id)).steerings).toHaveLength(1))
  await waitFor(() => expect(screen.queryByText(/^待发送/)).toBeNull())
})

test('a message that is still being sent is shown when its page is left and opened again', async () => {
  const id = await createDone('写一页')
  window.history.replaceState(null, '', `/tasks/detail?id=${id}`)
  const { unmount } = render(<RemoteJobChatPage />)
  fireEvent.change(await screen.findByRole('textbox', { name: '说说下一步需求' }), { target: { value: '再短一点' } })
  // The server gets the message only after `arrive()`. Otherwise the reopened page would load it from the server, even if
  // the device had lost it.
  let arrive = () => {}
  const arrival = new Promise<void>((resolve) => (arrive = resolve))
  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    if (init.method === 'POST' && url.endsWith(`/${id}/messages`)) await arrival
    return server.fetch(url, init)
  })
  fireEvent.click(screen.getByTestId('chat-send-button'))
  await screen.findByText('再短一点', { selector: ':not(textarea)' })
  unmount()
  render(<RemoteJobChatPage />)
  expect(await screen.findByText('再短一点', { selector: ':not(textarea)' })).toBeTruthy()
  expect(await rounds(id)).toBe(1)
  arrive()
  await waitFor(async () => expect(await rounds(id)).toBe(2))
})

test('restarting or stopping a task succeeds when only the response was lost', async () => {
  const id = await createDone('写一页')
  server.fail({ path: `/remote-jobs/${id}/retry`, applied: true, drop: true, times: 1 })
  await RemoteJobsApi.retry(id)
  const { latest } = await RemoteJobsApi.getThread(id)
  server.fail({ path: `/remote-jobs/${latest.id}/cancel`, applied: true, drop: true, times: 1 })
  await RemoteJobsApi.cancel(latest.id)
  server.fail({ path: `/remote-jobs/${latest.id}/retry`, drop: true, times: 1 })
  await expect(RemoteJobsApi.retry(latest.id)).rejects.toThrow()
  expect(await rounds(id)).toBe(2)
})

test('a login code whose response was lost is sent only once', async () => {
  const id = await create('下载账单 #login')
  server.tick(Date.now() - 20_000)
  await vi.waitFor(async () => {
    server.tick()
    expect((await RemoteJobsApi.getThread(id)).latest.status).toBe('waiting_input')
  })
  const feed = new TaskFeed(id)
  await feed.refresh()
  server.fail({ path: `/remote-jobs/${id}/login-reply`, applied: true, drop: true, times: 1 })
  await submitRequirement(feed, id, { content: '123456', attachments: [], skipUserMessage: true })
  expect(feed.store.getState().thread?.pendingLogin).toBeFalsy()
})

test('a task whose messages cannot be loaded shows its request, its state and a retry button', async () => {
  const id = await createDone('写一页')
  const end = server.fail({ path: '/messages', status: 503 })
  window.history.replaceState(null, '', `/tasks/detail?id=${id}`)
  render(<RemoteJobChatPage />)
  expect(await screen.findByText('对话消息没有取到')).toBeTruthy()
  expect(screen.getAllByText('写一页').length).toBeGreaterThan(1)
  end()
  fireEvent.click(screen.getByRole('button', { name: '重试' }))
  await waitFor(() => expect(screen.queryByText('对话消息没有取到')).toBeNull())
})

test('two taps carry out a proposal once, and a list requested earlier does not bring it back', async () => {
  const id = await create('写一页 #propose')
  server.tick(Date.now() - 20_000)
  server.tick()
  const { result } = renderHook(() => useRemoteJobProposals({ jobId: id, isActive: true }))
  await waitFor(() => expect(result.current.items).toHaveLength(1))
  const proposalId = result.current.items[0]!.id
  act(() => {
    result.current.onConfirm(proposalId)
    result.current.onConfirm(proposalId)
  })
  await waitFor(() => expect(result.current.busyId).toBeNull())
  expect(result.current.items).toEqual([])
  expect(server.records('todos', userId)).toHaveLength(2)
})

test.each([
  ['was rejected on another device', (id: string) => ProposalsApi.reject(id), '这个提案已在别处拒绝'],
  [
    'is carried out without a response',
    (id: string) => server.fail({ path: `/agent-tools/proposals/${id}/confirm`, applied: true, drop: true }),
    '没有等到服务器的答复，可能已经完成，请稍后查看',
  ],
])('if a proposal %s, its card disappears and a toast says why', async (_, prepare, reason) => {
  const id = await create('写一页 #propose')
  server.tick(Date.now() - 20_000)
  server.tick()
  const { result } = renderHook(() => useRemoteJobProposals({ jobId: id, isActive: true }))
  await waitFor(() => expect(result.current.items).toHaveLength(1))
  const [proposal] = result.current.items
  await prepare(proposal!.id)
  const told = vi.spyOn(toast, 'error')
  act(() => result.current.onConfirm(proposal!.id))
  await waitFor(() => expect(told).toHaveBeenCalledWith(reason))
  expect(result.current.items).toEqual([])
})

test('a proposal counts as carried out when only the response was lost', async () => {
  const id = await create('写一页 #propose')
  server.tick(Date.now() - 20_000)
  server.tick()
  const onConfirmed = vi.fn()
  const { result } = renderHook(() => useRemoteJobProposals({ jobId: id, isActive: true, onConfirmed }))
  await waitFor(() => expect(result.current.items).toHaveLength(1))
  const [proposal] = result.current.items
  server.fail({ path: `/agent-tools/proposals/${proposal!.id}/confirm`, applied: true, drop: true, times: 1 })
  act(() => result.current.onConfirm(proposal!.id))
  await waitFor(() => expect(onConfirmed).toHaveBeenCalled())
  expect([result.current.error, result.current.items]).toEqual([null, []])
})
