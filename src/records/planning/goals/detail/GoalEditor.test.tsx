import { act, renderHook } from '@testing-library/react'
import type { PropsWithChildren } from 'react'
import { AuthContext, type AuthContextValue } from '@/auth/useAuth'
import { apiClient } from '@/core/http/apiClient'
import { networkService } from '@/core/link/networkService'
import { appLogger } from '@/core/log/appLogger'
import { clearAllData } from '@/localdata/db'
import { fetchAndCache, readLocalFirst } from '@/localdata/queryCache/localFirst'
import { GoalsApi, type Goal } from '@/services/GoalsApi'
import { SyncEngine } from '@/sync/SyncEngine'
import { createTestServer } from '../../../../../server/testServer'
import { GOAL_LIST, goalDetail, showNewGoal } from '../data/goalCaches'
import { textOf } from './goalChanges'
import { GoalEditor, goalEditor, shownGoal } from './GoalEditor'
import { useGoalDetailScreen } from './useGoalDetailScreen'

const server = createTestServer()
const requests = vi.fn((input: RequestInfo | URL, init?: RequestInit) => server.fetch(input, init))
const toastError = vi.hoisted(() => vi.fn())
vi.mock('sonner', () => ({ toast: { error: toastError } }))
let userId: string
let goal: Goal
let editor: GoalEditor

beforeAll(() => {
  appLogger.enableConsoleLog = false
})

beforeEach(async () => {
  vi.stubGlobal('fetch', requests)
  await clearAllData()
  const { token, user } = await server.signIn()
  userId = user.id
  apiClient.setToken(token)
  localStorage.setItem('userId', userId)
  await open(await GoalsApi.create({ title: '跑步', keyResults: [{ text: '五公里' }, { text: '十公里' }] }))
  requests.mockClear()
  toastError.mockClear()
})

afterEach(() => {
  server.dispose()
  vi.restoreAllMocks()
})

async function open(made: Goal): Promise<void> {
  goal = made
  editor = new GoalEditor(goal.id)
  editor.receive(goal)
}
const shown = () => shownGoal(editor.store.getState())!
/** The text in the open input. */
const openText = () => textOf(shown(), editor.store.getState().field!)
const atServer = () => server.records('goals', userId).find(({ id }) => id === goal.id) as unknown as Goal
const sent = () =>
  requests.mock.calls.map(([input, init]) => `${init?.method} ${(input as string).split(/\/api|\?/)[1]}`)

test('what is typed while a save runs is saved too, and its field stays open', async () => {
  editor.toggleEditing()
  editor.openField('title')
  server.fail({ path: '/goals', method: 'PUT', delay: 60, times: 1 })
  editor.type('title', '晨跑')
  const saving = editor.choose('title', '晨跑')
  await vi.waitFor(() => expect(sent()).toHaveLength(1))
  editor.type('title', '晨跑一')
  await saving
  expect([shown().title, editor.store.getState().field]).toEqual(['晨跑一', 'title'])
  editor.leaveField('title')
  await vi.waitFor(() => expect(atServer().title).toBe('晨跑一'))
  expect(shown()).toMatchObject({ title: '晨跑一', keyResults: [{ text: '五公里' }, { text: '十公里' }] })
})

test('the list shows the new title while it is still being saved', async () => {
  await fetchAndCache(GOAL_LIST)
  const close = editor.open()
  server.fail({ path: '/goals', method: 'PUT', delay: 100, times: 1 })
  editor.type('title', '晨跑')
  close()
  const titleIn = (goals?: readonly Goal[]) => goals?.find(({ id }) => id === goal.id)?.title
  await vi.waitFor(async () => expect(titleIn((await readLocalFirst(GOAL_LIST)).data)).toBe('晨跑'))
  expect(atServer().title).toBe('跑步')
  // A list that is loaded now must not bring the old title back.
  expect(titleIn(await fetchAndCache(GOAL_LIST))).toBe('晨跑')
})

test('ending the edit mode during a save leaves nothing unsaved', async () => {
  editor.toggleEditing()
  server.fail({ path: '/goals', method: 'PATCH', delay: 60, times: 1 })
  const saving = editor.choose(`kr-${goal.keyResults[0]!.id}`, '八公里')
  await vi.waitFor(() => expect(sent().join()).toContain('PATCH'))
  editor.toggleEditing()
  await saving
  expect(editor.store.getState().changes).toEqual({})
  expect(atServer().keyResults[0]!.text).toBe('八公里')
})

test('a new key result that was given no text is gone when the editing ends, even if it was saved', async () => {
  editor.toggleEditing()
  editor.addKeyResult()
  await editor.choose('title', '晨跑')
  expect(atServer().keyResults).toHaveLength(3)
  editor.toggleEditing()
  await vi.waitFor(() => expect(atServer().keyResults).toMatchObject([{ text: '五公里' }, { text: '十公里' }]))
})

test("two devices that edit one goal keep each other's changes", async () => {
  const [first, second] = goal.keyResults
  const phone = editor
  const laptop = new GoalEditor(goal.id)
  laptop.receive(goal)
  await phone.choose('title', '夜跑')
  await phone.choose(`kr-${first!.id}`, '八公里')
  await phone.toggleKeyResult(second!.id)

  await laptop.choose('description', '风凉了再出门')
  expect(atServer()).toMatchObject({ title: '夜跑', description: '风凉了再出门' })
  laptop.addKeyResult()
  await laptop.choose(`kr-${second!.id}`, '二十公里')
  expect(atServer().keyResults).toMatchObject([
    { text: '八公里', completed: false },
    { text: '二十公里', completed: true },
    { text: '新的关键成果' },
  ])

  phone.deleteKeyResult(first!.id)
  await phone.choose('why', '想去山里')
  expect(atServer()).toMatchObject({ title: '夜跑', why: '想去山里' })
  expect(atServer().keyResults.map(({ text }) => text)).toEqual(['二十公里', '新的关键成果'])
  expect(phone.store.getState().changes).toEqual({})
})

test('an empty title is not saved, but other changes are', async () => {
  editor.openField('title')
  editor.type('title', ' ')
  editor.leaveField('title')
  await vi.waitFor(() => expect(shown().title).toBe('跑步'))
  expect(sent()).toEqual([])
  editor.type('title', '')
  await editor.choose('targetDate', '2030-01-31')
  expect(atServer()).toMatchObject({ title: '跑步', targetDate: '2030-01-31' })
})

test('a save while the user pauses keeps the input open, also in a new key result, which stays the same one', async () => {
  editor.toggleEditing()
  editor.openField('title')
  await editor.choose('title', '晨跑')
  expect([atServer().title, editor.store.getState().field]).toEqual(['晨跑', 'title'])

  editor.addKeyResult()
  const { id } = shown().keyResults[2]!
  const field = `kr-${id}` as const
  editor.openField(field)
  await editor.choose(field, '半程')
  const made = atServer().keyResults[2]!
  expect([made.text, editor.rowKeyOf(shown().keyResults[2]!.id), openText()]).toEqual(['半程', id, '半程'])
  editor.type(field, '半程马拉松')
  editor.leaveField(field)
  await vi.waitFor(() => expect(editor.store.getState().changes).toEqual({}))
  expect(atServer().keyResults[2]).toMatchObject({ id: made.id, text: '半程马拉松' })
  expect(shown().keyResults).toEqual(atServer().keyResults)
})

test('when the edit mode ends, removed key results are gone, and so are new ones without a text', async () => {
  editor.toggleEditing()
  editor.addKeyResult()
  editor.toggleEditing()
  expect([sent(), shown().keyResults]).toEqual([[], goal.keyResults])
  editor.toggleEditing()
  editor.addKeyResult()
  await editor.pause()
  expect(atServer()).toMatchObject({ isActive: false, keyResults: goal.keyResults })
  await editor.resume()
  editor.toggleEditing()
  editor.deleteKeyResult(goal.keyResults[0]!.id)
  editor.toggleEditing()
  await vi.waitFor(() => expect(atServer().keyResults.map(({ text }) => text)).toEqual(['十公里']))
})

test('typing in a new key result while it is being saved does not create it twice', async () => {
  editor.toggleEditing()
  editor.addKeyResult()
  const field = `kr-${shown().keyResults[2]!.id}` as const
  editor.openField(field)
  server.fail({ path: '/goals', method: 'PUT', delay: 60, times: 1 })
  const saving = editor.choose(field, '半程')
  await vi.waitFor(() => expect(sent()).toContain(`PUT /goals/${goal.id}`))
  editor.type(field, '半程马拉松')
  await saving
  const texts = ['五公里', '十公里', '半程马拉松']
  expect([shown().keyResults.map(({ text }) => text), openText()]).toEqual([texts, '半程马拉松'])
  editor.leaveField(field)
  await vi.waitFor(() => expect(atServer().keyResults.map(({ text }) => text)).toEqual(texts))
  expect(shown().keyResults.map(({ text }) => text)).toEqual(texts)
})

test('two taps on a key result send one request; if it was removed elsewhere, the goal is loaded again', async () => {
  const [first, second] = goal.keyResults
  const taps = [editor.toggleKeyResult(first!.id), editor.toggleKeyResult(first!.id)]
  expect(shown()).toMatchObject({ progress: 50, keyResults: [{ completed: true }, { completed: false }] })
  await Promise.all(taps)
  expect(sent()).toEqual([`PATCH /goals/${goal.id}/key-results/${first!.id}`])

  await GoalsApi.update(goal.id, { keyResults: [first!] })
  await editor.toggleKeyResult(second!.id)
  expect(toastError).toHaveBeenCalledWith('关键成果已在别处变更，正在为你刷新')
  expect(shown().keyResults.map(({ text }) => text)).toEqual(['五公里'])
})

test('a new key result can be ticked before it is saved', async () => {
  editor.toggleEditing()
  editor.addKeyResult()
  const { id } = shown().keyResults[2]!
  editor.type(`kr-${id}`, '半程')
  server.fail({ path: '/goals', method: 'PUT', delay: 60, times: 1 })
  editor.toggleEditing()
  await vi.waitFor(() => expect(sent()).toContain(`PUT /goals/${goal.id}`))
  await editor.toggleKeyResult(id)
  expect(shown().keyResults).toEqual(atServer().keyResults)
  expect(atServer().keyResults).toMatchObject([{}, {}, { text: '半程', completed: true }])
  expect(toastError).not.toHaveBeenCalled()
})

test('open requests of a goal that is being deleted show no error', async () => {
  server.fail({ path: '/goals', method: 'PUT', delay: 60, times: 1 })
  const saving = editor.choose('title', '夜跑')
  await vi.waitFor(() => expect(sent()).toContain(`PUT /goals/${goal.id}`))
  expect(await editor.delete()).toBe(true)
  await saving
  expect(toastError).not.toHaveBeenCalled()
})

test('a new key result keeps its row while the device, then the server, gives it an id', async () => {
  editor.toggleEditing()
  const keys = () => shown().keyResults.map(({ id }) => editor.rowKeyOf(id))
  const link = vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  editor.addKeyResult()
  const before = keys()
  await editor.choose('why', '想去山里')
  expect(shown().keyResults[2]!.id).not.toBe(before[2])
  expect(keys()).toEqual(before)
  link.mockRestore()
  await SyncEngine.sync()
  await editor.reload()
  expect(shown().keyResults).toEqual(atServer().keyResults)
  expect(keys()).toEqual(before)
})

test('a key result created offline can be ticked right after the sync', async () => {
  const link = vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  editor.toggleEditing()
  editor.addKeyResult()
  await editor.choose(`kr-${shown().keyResults[2]!.id}`, '半程')
  editor.toggleEditing()
  link.mockRestore()
  await SyncEngine.sync()
  await editor.toggleKeyResult(shown().keyResults[2]!.id)
  expect(atServer().keyResults).toMatchObject([{}, {}, { text: '半程', completed: true }])
  expect(shown().keyResults).toEqual(atServer().keyResults)
})

test('a goal that another device has deleted is no longer shown, until it is restored', async () => {
  await apiClient.delete(`/goals/${goal.id}`)
  await editor.choose('title', '夜跑')
  expect(shownGoal(editor.store.getState())).toBeUndefined()
  await apiClient.post(`/goals/${goal.id}/restore`)
  await editor.reload()
  expect(shown().id).toBe(goal.id)
})

test('a refused tick is undone', async () => {
  server.fail({ path: '/goals', method: 'PATCH', status: 400, times: 1 })
  await editor.toggleKeyResult(goal.keyResults[0]!.id)
  expect(toastError).toHaveBeenCalledWith('勾选失败，请稍后重试')
  expect(shown().keyResults[0]!.completed).toBe(false)
})

test('a completed goal can be reactivated, also offline', async () => {
  vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  await open(await GoalsApi.create({ title: '离线目标', keyResults: [{ text: '第一步' }] }))
  editor.toggleEditing()
  await editor.complete()
  expect(shown()).toMatchObject({ isActive: false, completedDate: expect.any(String) })
  expect(editor.store.getState().isEditing).toBe(false)
  await editor.uncomplete()
  expect(shown()).toMatchObject({ isActive: true, title: '离线目标' })
  expect(shown().completedDate).toBeFalsy()
  await editor.toggleKeyResult(shown().keyResults[0]!.id)
  expect(shown().progress).toBe(100)
})

test('changes are kept when the tab is closed before the server has answered, and none is saved twice', async () => {
  await showNewGoal(goal)
  editor.open()
  editor.toggleEditing()
  editor.addKeyResult()
  server.fail({ path: '/goals', method: 'PUT', delay: 1e6, times: 1 })
  editor.type(`kr-${shown().keyResults[2]!.id}`, '半程')
  void editor.choose('why', '想去山里')
  await vi.waitFor(() => expect(sent()).toContain(`PUT /goals/${goal.id}`))
  editor.type('description', '风凉了再出门')
  vi.resetModules()
  const next = await import('./storeAbandonedGoals')
  await next.storeAbandonedGoals()
  const { readLocalFirst } = await import('@/localdata/queryCache/localFirst')
  expect((await readLocalFirst(goalDetail(goal.id))).data).toMatchObject({ description: '风凉了再出门' })
  await vi.waitFor(() => expect(atServer()).toMatchObject({ why: '想去山里', description: '风凉了再出门' }))
  expect(atServer().keyResults.map(({ text }) => text)).toEqual(['五公里', '十公里', '半程'])
})

test('ticks that the server has not answered are shown when the goal is opened again, and kept when the tab is closed', async () => {
  const leave = editor.open()
  server.fail({ path: '/goals', method: 'PATCH', delay: 1e6 })
  for (const { id } of goal.keyResults) void editor.toggleKeyResult(id)
  leave()
  await vi.waitFor(() => expect(sent()).toHaveLength(2))
  expect(goalEditor(goal.id)).toBe(editor)
  vi.resetModules()
  const next = await import('./storeAbandonedGoals')
  await next.storeAbandonedGoals()
  await vi.waitFor(() => expect(atServer().keyResults).toMatchObject([{ completed: true }, { completed: true }]))
})

test.each([
  ['then edited', '半程马拉松'],
  ['then left unchanged', '半程'],
])('a key result created offline exists once after the sync, %s', async (_, text) => {
  const link = vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  editor.toggleEditing()
  editor.addKeyResult()
  const field = `kr-${shown().keyResults[2]!.id}` as const
  editor.openField(field)
  await editor.choose(field, '半程')
  link.mockRestore()
  await SyncEngine.sync()
  await editor.reload()
  const made = atServer().keyResults[2]!
  const texts = () => shown().keyResults.map((each) => each.text)
  expect([made.text, texts(), openText()]).toEqual(['半程', ['五公里', '十公里', '半程'], '半程'])
  await editor.choose(field, text)
  editor.leaveField(field)
  await vi.waitFor(() => expect(editor.store.getState().changes).toEqual({}))
  expect(atServer().keyResults[2]).toMatchObject({ id: made.id, text })
  expect([atServer().keyResults.length, texts()]).toEqual([3, ['五公里', '十公里', text]])
})

test('a tick that is answered after the sign-out leaves nothing of its goal on the device', async () => {
  server.fail({ path: '/goals', method: 'PATCH', delay: 60, times: 1 })
  const ticking = editor.toggleKeyResult(goal.keyResults[0]!.id)
  await vi.waitFor(() => expect(sent()).toHaveLength(1))
  localStorage.removeItem('userId')
  await clearAllData()
  await ticking
  expect((await readLocalFirst(goalDetail(goal.id))).data).toBeUndefined()
})

test('what is written in one tab is not undone by a save of another', async () => {
  const turns = new Map<string, Promise<unknown>>()
  const request = (name: string, task: () => Promise<unknown>) => {
    const turn = Promise.resolve(turns.get(name)).then(task)
    turns.set(name, turn)
    return turn
  }
  Object.defineProperty(navigator, 'locks', { configurable: true, value: { request } })
  const [first, second] = goal.keyResults
  server.fail({ path: `/goals/${goal.id}`, method: 'PUT', delay: 60, times: 1 })
  editor.addKeyResult()
  const earlier = editor.choose(`kr-${first!.id}`, '八公里')
  await vi.waitFor(() => expect(sent()).toContain(`PUT /goals/${goal.id}`))
  await open(goal)
  await Promise.all([earlier, editor.choose(`kr-${second!.id}`, '半程')])
  expect(atServer().keyResults.map(({ text }) => text)).toEqual(['八公里', '半程', '新的关键成果'])
  Reflect.deleteProperty(navigator, 'locks')
})

test('a user who reopens a goal during a save goes on with the same text, on its page or in the pane', async () => {
  const wrapper = ({ children }: PropsWithChildren) => (
    <AuthContext value={{ isAuthenticated: true } as AuthContextValue}>{children}</AuthContext>
  )
  const look = () => renderHook(() => useGoalDetailScreen(goal.id), { wrapper })
  const first = look()
  await vi.waitFor(() => expect(first.result.current.query).toMatchObject({ source: 'network', isRefreshing: false }))
  server.fail({ path: '/goals', method: 'PUT', delay: 200, times: 1 })
  act(() => {
    first.result.current.editor.type('description', '风凉了')
    first.result.current.editor.flush()
    first.result.current.editor.leaveField('description')
  })
  first.unmount()

  const [page, pane] = [look(), look()]
  const { editor: writer, view } = page.result.current
  act(() => writer.openField('description', view))
  const seen = [page, pane].map(({ result }) => [result.current.goal?.description, result.current.field])
  expect(seen).toEqual([
    ['风凉了', 'description'],
    ['风凉了', undefined],
  ])
  act(() => writer.compose('description', '风凉了zai'))
  await vi.waitFor(() => expect(atServer()).toMatchObject({ description: '风凉了' }))
  pane.unmount()
  act(() => writer.type('description', '风凉了再出门'))
  page.unmount()
  await vi.waitFor(() => expect(atServer()).toMatchObject({ description: '风凉了再出门' }))
  const halfWord = expect.objectContaining({ body: expect.stringContaining('zai') })
  expect(requests).not.toHaveBeenCalledWith(expect.anything(), halfWord)
})

test('editing a new key result keeps what another device has added and changed meanwhile', async () => {
  editor.toggleEditing()
  editor.addKeyResult()
  const field = `kr-${shown().keyResults[2]!.id}` as const
  editor.openField(field)
  const [first, second] = goal.keyResults
  await GoalsApi.update(goal.id, { keyResults: [{ ...first!, text: '八公里' }, second!, { text: '拉伸' }] })
  await editor.choose(field, '半程')
  await editor.choose(field, '半程马拉松')
  expect(
    atServer()
      .keyResults.map(({ text }) => text)
      .sort(),
  ).toEqual(['八公里', '十公里', '半程马拉松', '拉伸'].sort())
  expect(shown().keyResults).toHaveLength(4)
})

test('a new key result that another device has ticked stays ticked when its text is edited', async () => {
  editor.toggleEditing()
  editor.addKeyResult()
  const field = `kr-${shown().keyResults[2]!.id}` as const
  editor.openField(field)
  await editor.choose(field, '半程')
  await GoalsApi.updateKeyResult(goal.id, atServer().keyResults[2]!.id, { completed: true }, { serverOnly: true })
  await editor.choose(field, '半程马拉松')
  expect(atServer().keyResults).toMatchObject([{}, {}, { text: '半程马拉松', completed: true }])
  expect(shown().keyResults).toEqual(atServer().keyResults)
})

test('editing a key result that another device has removed keeps the input open and creates it once', async () => {
  const field = `kr-${goal.keyResults[1]!.id}` as const
  editor.openField(field)
  await GoalsApi.update(goal.id, { keyResults: goal.keyResults.slice(0, 1) }, { serverOnly: true })
  for (const text of ['半程', '半程马拉松']) {
    await editor.choose(field, text)
    expect([openText(), atServer().keyResults.map((each) => each.text)]).toEqual([text, ['五公里', text]])
  }
})

test('a tick of another device stays when a key result changed offline is edited again online', async () => {
  const field = `kr-${goal.keyResults[1]!.id}` as const
  const link = vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  await editor.choose(field, '半程')
  await GoalsApi.updateKeyResult(goal.id, goal.keyResults[0]!.id, { completed: true }, { serverOnly: true })
  link.mockRestore()
  await editor.choose(field, '半程马拉松')
  await SyncEngine.sync()
  expect(atServer().keyResults).toMatchObject([{ completed: true }, { text: '半程马拉松' }])
})

test('a new key result can be ticked although the response to its save was lost', async () => {
  server.fail({ path: `/goals/${goal.id}`, method: 'PUT', drop: true, applied: true, times: 1 })
  editor.addKeyResult()
  await editor.choose(`kr-${shown().keyResults[2]!.id}`, '全程')
  expect(atServer().keyResults).toHaveLength(3)
  await editor.reload()
  await editor.toggleKeyResult(shown().keyResults[2]!.id)
  await SyncEngine.sync()
  expect(atServer().keyResults).toMatchObject([{}, {}, { text: '全程', completed: true }])
})

test('a key result that another device adds during a save stays', async () => {
  server.fail({ path: `/goals/${goal.id}`, method: 'PUT', delay: 80, times: 1 })
  editor.addKeyResult()
  const field = `kr-${goal.keyResults[0]!.id}` as const
  const saving = editor.choose(field, '八公里')
  await vi.waitFor(() => expect(sent()).toContain(`PUT /goals/${goal.id}`))
  await GoalsApi.update(goal.id, { keyResults: [...goal.keyResults, { text: '拉伸' }] }, { serverOnly: true })
  editor.type(field, '九公里')
  await saving
  editor.deleteKeyResult(goal.keyResults[1]!.id)
  await editor.choose(field, '九公里半')
  const texts = ['九公里半', '新的关键成果', '拉伸']
  expect([atServer(), shown()].map(({ keyResults }) => keyResults.map(({ text }) => text))).toEqual([texts, texts])
})

test.each([
  ['one text', false],
  ['the whole list', true],
])('a tick of another device stays while %s is being saved, also if the user goes on typing', async (_, isList) => {
  if (isList) editor.addKeyResult()
  const [first, second] = goal.keyResults
  const field = `kr-${first!.id}` as const
  const fetch = server.fetch.bind(server)
  const tick = ({ id }: { id: string }) =>
    GoalsApi.updateKeyResult(goal.id, id, { completed: true }, { serverOnly: true })
  const link = vi.spyOn(server, 'fetch').mockImplementation(async (input, init) => {
    if (!init?.body) return fetch(input, init)
    link.mockImplementation(fetch)
    await Promise.all([tick(first!), tick(second!)])
    editor.type(field, '八公里半')
    return fetch(input, init)
  })
  await editor.choose(field, '八公里')
  await editor.choose('why', '想去山里')
  const keyResults = [
    { text: '八公里半', completed: true },
    { text: '十公里', completed: true },
    ...(isList ? [{ text: '新的关键成果', completed: false }] : []),
  ]
  expect([atServer(), shown()]).toMatchObject([{ keyResults }, { keyResults }])
})

test('a new key result that is synced between loading and saving the list exists once', async () => {
  const isThere = vi.spyOn(networkService, 'getStatus').mockReturnValue(false)
  editor.toggleEditing()
  editor.addKeyResult()
  const field = `kr-${shown().keyResults.at(-1)!.id}` as const
  await editor.choose(field, '半马')
  isThere.mockRestore()
  const update = GoalsApi.update.bind(GoalsApi)
  vi.spyOn(GoalsApi, 'update').mockImplementationOnce(async (...save) => {
    await SyncEngine.sync()
    return update(...save)
  })
  await editor.choose(`kr-${shown().keyResults.at(-1)!.id}`, '半程马拉松')
  await SyncEngine.sync()
  expect(atServer().keyResults.map(({ text }) => text)).toEqual(['五公里', '十公里', '半程马拉松'])
})
