import { fetchAndCache } from '@/localdata/queryCache/localFirst'
import { readQueryCache, writeQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { TodosApi, type Todo } from '@/services/TodosApi'
import { applyTodoChanges, changeTodos, todosOfDay } from './todoLists'

const date = '2026-03-12'
const todo = (id: string, order: number) => ({ id, title: id, date, order, completed: false, createdAt: '' }) as Todo
const [a, b] = [todo('a', 0), todo('b', 1)]
const { key } = todosOfDay(date)
const shown = async () =>
  (await readQueryCache<Todo[]>(key))?.payload.map(({ title, completed }) => title + (completed ? ' ✓' : ''))

/** The server's list. It doesn't contain a change until that change has been sent. */
let server: Todo[] = []
beforeEach(async () => {
  server = [a, b]
  vi.spyOn(TodosApi, 'getAllByDate').mockImplementation(async () => server)
  await writeQueryCache(key, server)
})

test('a change is shown before it is sent, and a list requested meanwhile does not undo it', async () => {
  let arrive = () => undefined as void
  const arrived = new Promise<void>((resolve) => (arrive = resolve))
  const saved = changeTodos([{ before: a, after: { ...a, completed: true } }], async () => {
    await arrived
    server = [{ ...a, completed: true }, b]
  })
  const asked = fetchAndCache(todosOfDay(date), { dedupe: false })
  await vi.waitFor(async () => expect(await shown()).toEqual(['a ✓', 'b']))
  arrive()
  await saved
  expect((await asked)[0]!.completed).toBe(true)
})

test('a failed change is undone, but not what was changed meanwhile', async () => {
  const failed = changeTodos([{ before: a, after: { ...a, completed: true } }], async () => {
    await vi.waitFor(async () => expect(await shown()).toEqual(['A ✓', 'b']))
    throw new Error('refused')
  })
  const renamed = changeTodos([{ before: a, after: { ...a, title: 'A' } }], async () => {
    server = [{ ...a, title: 'A' }, b]
  })
  await expect(failed).rejects.toThrow('refused')
  await renamed
  expect(await shown()).toEqual(['A', 'b'])
})

test('a change that fails after its todo was deleted does not bring the todo back', async () => {
  let refuse = () => undefined as void
  const refused = new Promise<void>((_, reject) => (refuse = () => reject(new Error('gone'))))
  const ticked = changeTodos([{ before: a, after: { ...a, completed: true } }], () => refused)
  const deleting = changeTodos([{ before: a }], async () => {
    server = [b]
  })
  await vi.waitFor(async () => expect(await shown()).toEqual(['b']))
  refuse()
  await expect(ticked).rejects.toThrow('gone')
  await deleting
  expect(await shown()).toEqual(['b'])
})

test('a screen that still has the id from before the sync changes the same todo, and adds no second one', () => {
  const listed = { ...a, id: 'server-1', clientId: 'c' }
  const before = { ...a, id: 'local-1', clientId: 'c' }
  const change = (after?: Todo) => applyTodoChanges([listed, b], [{ before, after }], () => true)
  expect(change({ ...before, completed: true })).toEqual([{ ...listed, completed: true }, b])
  expect(change()).toEqual([b])
})

test('a failed change to a todo that exists again after its deletion is undone', async () => {
  await changeTodos([{ before: a }], () => Promise.resolve())
  await writeQueryCache(key, server)
  const refuse = () => Promise.reject(new Error('refused'))
  await expect(changeTodos([{ before: a, after: { ...a, title: 'A' } }], refuse)).rejects.toThrow('refused')
  expect(await shown()).toEqual(['a', 'b'])
})
