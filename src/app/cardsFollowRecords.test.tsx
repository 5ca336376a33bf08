import { render, screen } from '@testing-library/react'
import { ChatCard } from '@/chat/cards/ChatCard'
import type { ChatCardData } from '@/chat/engine/cards/types'
import { useChatHistory } from '@/chat/engine/history/useChatHistory'
import { apiClient } from '@/core/http/apiClient'
import { networkService } from '@/core/link/networkService'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { signInTo } from '@/core/session/testSession'
import { clearAllData } from '@/localdata/db'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { DiariesApi } from '@/services/DiariesApi'
import { GoalsApi } from '@/services/GoalsApi'
import { HabitsApi } from '@/services/HabitsApi'
import { TodosApi } from '@/services/TodosApi'
import { addMessage } from '../../server/messages'
import { createWebPage } from '../../server/resources/webPages'
import { createTestServer } from '../../server/testServer'
import { bindFeatures } from './bindings'

let server: ReturnType<typeof createTestServer>
let userId: string

beforeAll(bindFeatures)
beforeEach(async () => {
  await clearAllData()
  server = createTestServer()
  userId = (await signInTo(server)).id
})
afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

function Chat() {
  const { messages } = useChatHistory({ sessionId: 'chat' })
  return messages.map(({ id, card }) => card && <ChatCard key={id} card={card} inChat />)
}

const post = async (path: string, body: object) => (await apiClient.post<{ id: string }>(path, body)).id
const addSong = async () => {
  const form = new FormData()
  form.append('file', new File(['la'], '旧歌.mp3', { type: 'audio/mpeg' }))
  return (await apiClient.post<{ id: string }>('/upload/audio', form)).id
}
const bill = { type: 'expense', amount: 26, category: '餐饮', date: '2026-03-05' }
const steps = [{ title: '深蹲', durationSeconds: 30 }]
const daily = { title: '回顾', requirement: '回顾今天', time: '21:00' }

interface Kind {
  type: ChatCardData['type']
  /** The namespace of the record in the query cache. */
  records: string
  create: () => Promise<string>
  change: (id: string) => Promise<unknown>
  shows: string | RegExp
  remove: (id: string) => Promise<unknown>
  saysDeleted?: string
}

const KINDS: Kind[] = [
  {
    type: 'goal',
    records: 'goals',
    create: () => post('/goals', { title: '旧目标' }),
    change: (id) => apiClient.put(`/goals/${id}`, { title: '读完十本书' }),
    shows: '读完十本书',
    remove: (id) => apiClient.delete(`/goals/${id}`),
    saysDeleted: '目标已删除',
  },
  {
    type: 'breakthrough',
    records: 'todos',
    create: () => post('/todos', { title: '旧待办', date: '2026-03-05' }),
    change: (id) => apiClient.put(`/todos/${id}`, { title: '约牙医', completed: true }),
    shows: '约牙医',
    remove: (id) => apiClient.delete(`/todos/${id}`),
  },
  {
    type: 'diary',
    records: 'diaries',
    create: () => post('/diaries', { content: '起雾了', date: '2026-03-05' }),
    change: (id) => apiClient.put(`/diaries/${id}`, { content: '雾散了' }),
    shows: '雾散了',
    remove: (id) => apiClient.delete(`/diaries/${id}`),
  },
  {
    type: 'habit',
    records: 'habits',
    create: () => post('/habits', { name: '早睡' }),
    change: (id) => apiClient.put(`/habits/${id}`, { name: '早起' }),
    shows: '早起',
    remove: (id) => apiClient.delete(`/habits/${id}`),
    saysDeleted: '习惯已删除',
  },
  {
    type: 'finance',
    records: 'finance',
    create: () => post('/finance/records', bill),
    change: (id) => apiClient.put(`/finance/records/${id}`, { ...bill, description: '牛肉面' }),
    shows: '牛肉面',
    remove: (id) => apiClient.delete(`/finance/records/${id}`),
  },
  {
    type: 'workout',
    records: 'workout',
    create: () => post('/workout/plans', { title: '腿', steps }),
    change: (id) => apiClient.put(`/workout/plans/${id}`, { title: '腿与背', steps }),
    shows: '腿与背',
    remove: (id) => apiClient.delete(`/workout/plans/${id}`),
  },
  {
    type: 'schedule_task',
    records: 'scheduled-tasks',
    create: () => post('/schedule-tasks', daily),
    change: (id) => apiClient.patch(`/schedule-tasks/${id}`, { enabled: false }),
    shows: '已停用',
    remove: (id) => apiClient.delete(`/schedule-tasks/${id}`),
  },
  {
    type: 'directory',
    records: 'drive',
    create: () => post('/drive/folders', { name: '照片' }),
    change: (id) => apiClient.patch(`/drive/folders/${id}`, { name: '旅行' }),
    shows: '旅行',
    remove: (id) => apiClient.delete(`/drive/folders/${id}`),
    saysDeleted: '文件夹已删除',
  },
  {
    type: 'music',
    records: 'drive',
    create: addSong,
    change: (id) => apiClient.patch(`/upload/${id}/rename`, { filename: '退潮.mp3' }),
    shows: '退潮.mp3',
    remove: (id) => apiClient.delete(`/upload/${id}`),
  },
  {
    type: 'webpage',
    records: 'webpage',
    create: async () => createWebPage(server.world, userId, { title: '旧的', description: '', html: '<p>潮</p>' }).id,
    change: (id) => apiClient.patch(`/pages/${id}/rename`, { title: '潮汐表' }),
    shows: '潮汐表',
    remove: (id) => apiClient.delete(`/pages/${id}`),
    saysDeleted: '网页已删除',
  },
]

test.each(KINDS)('the card of a $type shows a change and the deletion, at once and after a reload', async (kind) => {
  const { type, records, create, change, shows, remove, saysDeleted = '内容已删除' } = kind
  const id = await create()
  addMessage(server.world, userId, {
    role: 'assistant',
    type: 'card',
    sessionId: 'chat',
    card: { type, id, token: id },
  })
  let view = render(<Chat />)
  await vi.waitFor(() => expect(view.container.textContent).not.toBe(''))
  for (const [act, text] of [
    [change, shows],
    [remove, saysDeleted],
  ] as const) {
    await act(id)
    recordsChanged(records)
    await screen.findByText(text)
    view.unmount()
    view = render(<Chat />)
    await screen.findByText(text)
  }
})

test('offline, the cards of goals, diaries and todos show what the user has changed or deleted on this device', async () => {
  const [goal, diary, todo] = [
    await GoalsApi.create({ title: '跑步' }),
    await DiariesApi.create({ content: '晴', date: '2026-03-05' }),
    await TodosApi.createStandalone({ title: '约牙医', date: '2026-03-05' }),
  ]
  for (const card of [
    { ...goal, type: 'goal' },
    { ...diary, type: 'diary' },
    { ...todo, type: 'breakthrough', todoId: todo.id },
  ])
    addMessage(server.world, userId, { role: 'assistant', type: 'card', sessionId: 'chat', card })
  render(<Chat />)
  await screen.findByText('跑步')
  vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  vi.spyOn(networkStatusMonitor, 'canRequest').mockReturnValue(false)
  await GoalsApi.update(goal.id, { title: '游泳' })
  await DiariesApi.update(diary.id, { content: '转阴' })
  await screen.findByText('游泳')
  await screen.findByText('转阴')
  await TodosApi.update(null, todo.id, { completed: true })
  await screen.findByText('这条待办已完成')
  await GoalsApi.delete(goal.id)
  await screen.findByText('目标已删除')
})

test('a list beside the chat shows what another device has changed, as the cards do', async () => {
  const id = await post('/habits', { name: '早睡' })
  const card = { type: 'habit', id, name: '早睡' }
  addMessage(server.world, userId, { role: 'assistant', type: 'card', sessionId: 'chat', card })
  const List = () => {
    const { data = [] } = useLocalFirstQuery({ key: ['habits', 'list'], fetcher: () => HabitsApi.list() })
    return <output>{data.map(({ name }) => name)}</output>
  }
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true })
  render([<Chat key="chat" />, <List key="list" />])
  await vi.waitFor(() => expect(screen.getByRole('status').textContent).toBe('早睡'))
  await apiClient.put(`/habits/${id}`, { name: '早起' })
  await vi.advanceTimersByTimeAsync(15_000)
  await vi.waitFor(() => expect(screen.getByRole('status').textContent).toBe('早起'))
})
