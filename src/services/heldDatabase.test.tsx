import { renderHook, waitFor } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { signInTo } from '@/core/session/testSession'
import { clearAllData, db } from '@/localdata/db'
import { hasChangedSince } from '@/localdata/queryCache/changeTimes'
import type { LocalFirstQuery } from '@/localdata/queryCache/localFirst'
import { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import { useLocalFirstQuery } from '@/localdata/queryCache/useLocalFirstQuery'
import { createTestServer } from '../../server/testServer'
import { DiariesApi } from './DiariesApi'
import { driveApi, type DriveFile } from './driveApi'
import { TodosApi, type Todo } from './TodosApi'

const server = createTestServer()
let release = () => undefined as void

/** Blocks the database, like a page that the browser has frozen in the middle of a write. */
async function holdDatabase(): Promise<void> {
  const stores = db.tables.map(({ name }) => name)
  const transaction = db.backendDB().transaction(stores, 'readwrite')
  let isHeld = true
  release = () => void (isHeld = false)
  const hold = () => {
    if (isHeld) transaction.objectStore('queryCache').get('anything').onsuccess = hold
  }
  hold()
}

beforeEach(async () => {
  await signInTo(server)
  await clearAllData()
  await apiClient.post('/todos', { title: '晨跑', date: '2026-05-01' })
  await apiClient.post('/diaries', { content: '晴', date: '2026-05-01' })
  const form = new FormData()
  form.append('file', new File(['信'], '信.txt', { type: 'text/plain' }))
  await apiClient.post('/upload/file', form)
})
afterEach(() => {
  release()
  server.dispose()
})

test('while another page blocks the database, lists show the server’s records and a change reaches the server', async () => {
  await holdDatabase()
  const { result } = renderHook(() => ({
    todos: useLocalFirstQuery({ key: ['todos', 'day'], fetcher: () => TodosApi.getAllByDate('2026-05-01') }),
    diaries: useLocalFirstQuery({ key: ['diaries', 'first'], fetcher: () => DiariesApi.getPage(1, 20) }),
    files: useLocalFirstPagedList<DriveFile>({
      domain: 'drive',
      op: 'test',
      pageSize: 16,
      getId: ({ id }) => id,
      fetchPage: async (page, size) => ({ items: (await driveApi.listFiles(page, size)).files }),
    }),
  }))
  await waitFor(() => {
    const { todos, diaries, files } = result.current
    expect(todos.data).toMatchObject([{ title: '晨跑' }])
    expect(diaries.data?.data).toMatchObject([{ content: '晴' }])
    expect(files.items).toMatchObject([{ filename: '信.txt' }])
  })
  await TodosApi.update(null, result.current.todos.data![0]!.id, { title: '夜跑' })
  expect(await apiClient.get('/todos', { date: '2026-05-01' })).toMatchObject([{ title: '夜跑' }])
})

test('an unsent todo stays in its list while the database is blocked, and afterwards', async () => {
  server.fail({ path: '/todos', method: 'POST', status: 503 })
  const day: LocalFirstQuery<Todo[]> = { key: ['todos', 'day'], fetcher: () => TodosApi.getAllByDate('2026-05-01') }
  await TodosApi.create(null, { title: '买胶卷', date: '2026-05-01' })
  const { result } = renderHook(() => useLocalFirstQuery(day))
  const titles = () => result.current.data?.map(({ title }) => title)
  await waitFor(() => expect(titles()).toEqual(['买胶卷', '晨跑']))
  await holdDatabase()
  await result.current.refresh({ force: true })
  expect(titles()).toEqual(['买胶卷', '晨跑'])
  await apiClient.delete(`/todos/${result.current.data![1]!.id}`)
  release()
  await waitFor(() => expect(titles()).toEqual(['买胶卷']))
})

test('a deletion on another device is shown after the database was blocked, even without unsent changes here', async () => {
  const day: LocalFirstQuery<Todo[]> = { key: ['todos', 'day'], fetcher: () => TodosApi.getAllByDate('2026-05-01') }
  const { result } = renderHook(() => useLocalFirstQuery(day))
  const titles = () => result.current.data?.map(({ title }) => title)
  await waitFor(() => expect(titles()).toEqual(['晨跑']))
  await holdDatabase()
  const heldAt = Date.now()
  await apiClient.delete(`/todos/${result.current.data![0]!.id}`)
  await result.current.refresh({ force: true })
  release()
  await waitFor(() => expect(titles()).toEqual([]))
  // The list was only read again, not changed. If other tabs were told that it has changed, they would read it again
  // too, and two tabs would make each other do so forever.
  expect(hasChangedSince(heldAt, 'todos')).toBe(false)
})
