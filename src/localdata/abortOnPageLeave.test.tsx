import { clearAllData, db } from './db'
import { todoRepository, toLocalTodo, type ServerTodo } from './repositories/todoRepository'

const turn = (name: 'pagehide' | 'pageshow') =>
  window.dispatchEvent(Object.assign(new Event(name), { persisted: name === 'pagehide' }))

test('when the browser freezes the page, reads and writes of copies are aborted, and the write of a user completes', async () => {
  localStorage.setItem('userId', 'ann')
  await clearAllData()
  const now = new Date().toISOString()
  const listed = { id: 's1', title: '晨跑', date: '2026-05-01', order: 0, createdAt: now, updatedAt: now } as ServerTodo
  const copying = todoRepository.importFromServer([toLocalTodo(listed, 'ann')])
  const copied = copying.then(
    () => 'copied',
    () => 'given up',
  )
  const writing = todoRepository.createLocalTodo({ userId: 'ann', title: '写信', date: '2026-05-01' } as never)
  // Wait until both transactions have started.
  await new Promise((resolve) => setTimeout(resolve))
  turn('pagehide')
  expect(await copied).toBe('given up')
  await writing
  await expect(db.todos.toArray()).rejects.toThrow()
  turn('pageshow')
  expect(await db.todos.toArray()).toMatchObject([{ title: '写信' }])
})

test('a transaction that can no longer be aborted does not prevent the others from being aborted', async () => {
  vi.spyOn(IDBTransaction.prototype, 'abort').mockImplementationOnce(() => {
    throw new DOMException('', 'InvalidStateError')
  })
  // Enough rows that the write is still running when the page is left.
  await db.syncQueue.bulkAdd(Array.from({ length: 1000 }, () => ({ userId: 'ann' }) as never))
  const ending = db.todos.toArray()
  const marking = db.syncQueue.toCollection().modify({ sendingAt: undefined })
  const marked = marking.then(
    () => 'marked',
    () => 'given up',
  )
  await new Promise((resolve) => setTimeout(resolve))
  turn('pagehide')
  await ending
  expect(await marked).toBe('given up')
  turn('pageshow')
})
