/*
 * Checks that an alarm setting reaches the query cache before the server has answered, and that
 * the old value returns after a refusal. The request is a promise that the test rejects by hand,
 * so that both moments can be observed.
 */
import { ApiError } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { readQueryCache } from '@/localdata/queryCache/queryCacheStore'
import { TodosApi, type Todo } from '@/services/TodosApi'
import { FOCUS_TODO_SCHEMA, focusTodo, type FocusTodo } from '../focusTodo'
import { changeTodoAlert } from './useFocusTodo'

const todo = { id: 'a', title: '写信', date: '2026-03-12', goalId: null, ringtoneEnabled: true } as Todo

test('an alarm switch of the focus page changes at once, and changes back when the server refuses', async () => {
  appLogger.enableConsoleLog = false
  const rings = async () =>
    (await readQueryCache<FocusTodo>(focusTodo('a').key, { schema: FOCUS_TODO_SCHEMA }))?.payload.ringtoneEnabled
  let refuse = () => undefined as void
  vi.spyOn(TodosApi, 'update').mockReturnValue(
    new Promise((_, reject) => (refuse = () => reject(new ApiError('refused', 400)))),
  )
  // Not awaited yet: it settles only after `refuse()`, so awaiting it here would hang.
  const changing = changeTodoAlert(todo, { ringtoneEnabled: false })
  await vi.waitFor(async () => expect(await rings()).toBe(false))
  refuse()
  await changing
  expect(await rings()).toBe(true)
})
