import { apiClient } from '@/core/http/apiClient'
import { signInTo } from '@/core/session/testSession'
import { clearAllData, db, type LocalTodo } from '@/localdata/db'
import { createTestServer } from '../../../server/testServer'
import { pullFromServer } from './pullFromServer'

let server: ReturnType<typeof createTestServer>
let userId: string

beforeEach(async () => {
  await clearAllData()
  server = createTestServer()
  userId = (await signInTo(server)).id
})

const create = (title: string) => apiClient.post<{ id: string }>('/todos', { title, date: '2024-05-01' })
const titles = async () => (await db.todos.toArray()).map(({ title }) => title).sort()

test('a second pull reads only the rows of records that another device has changed or deleted', async () => {
  const [changed, deleted] = [await create('改'), await create('删'), await create('一'), await create('二')]
  await pullFromServer(userId)
  await apiClient.put(`/todos/${changed.id}`, { title: '改过' })
  await apiClient.delete(`/todos/${deleted.id}`)
  await create('新')

  const read: string[] = []
  const note = (row: LocalTodo) => {
    read.push(row.title)
    return row
  }
  db.todos.hook('reading', note)
  await pullFromServer(userId)
  db.todos.hook('reading').unsubscribe(note)
  expect(read.sort()).toEqual(['删', '改'])
  expect(await titles()).toEqual(['一', '二', '改过', '新'].sort())
})

test('after an update of the app, a pull adds the fields that the earlier release did not store', async () => {
  const { id } = await apiClient.post<{ id: string }>('/todos', {
    title: '跑步',
    date: '2024-05-01',
    workoutPlanId: 'p',
  })
  await pullFromServer(userId)
  await db.todos.toCollection().modify((todo) => delete todo.workoutPlanId)
  const ofTodos = db.syncMetadata.where('key').startsWith('todo-versions:')
  await ofTodos.modify((row) => void Object.assign(row.value as object, { fields: 'title,date' }))
  await pullFromServer(userId)
  expect(await db.todos.get(id)).toMatchObject({ workoutPlanId: 'p' })
})

test('a pull restores a missing row, and the server’s values after an edit was discarded', async () => {
  const [gone, edited] = [await create('游泳'), await create('跑步')]
  await pullFromServer(userId)
  await db.todos.delete(gone.id)
  await db.todos.update(edited.id, { title: '慢跑', syncStatus: 'pending' })
  await pullFromServer(userId)
  expect(await titles()).toEqual(['游泳', '跑步'].sort())
})
