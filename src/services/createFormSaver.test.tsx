import { signInTo } from '@/core/session/testSession'
import { createTestServer } from '../../server/testServer'
import { createFormSaver } from './createFormSaver'
import { financeApi } from './financeApi'
import { HabitsApi } from './HabitsApi'
import { McpServersApi } from './McpServersApi'
import { memoriesApi } from './memoriesApi'
import { MilestonesApi } from './MilestonesApi'
import { ProjectsApi } from './ProjectsApi'
import { ScheduleTasksApi } from './ScheduleTasksApi'
import { SystemApi } from './SystemApi'
import { UsersApi } from './UsersApi'

interface Form {
  path: string
  create: (input: never) => Promise<{ id: string }>
  update: (id: string, input: never) => Promise<{ id: string }>
  remove: (id: string) => Promise<unknown>
  /** The other fields of the form. */
  rest?: object
  /** The field that the user corrects before the second attempt. */
  field: string
}

const { createCustomFunction, updateCustomFunction, deleteCustomFunction } = UsersApi
const { createRecord, updateRecord, deleteRecord } = financeApi
const { createRewardItem, updateRewardItem, deleteRewardItem } = SystemApi
const bill = { amount: 18, type: 'expense', category: '餐饮', date: '2026-03-05' }
const daily = { requirement: '总结今天', triggerType: 'schedule', frequency: 'daily', time: '09:00' }

const FORMS: Record<string, Form> = {
  habit: { path: '/habits', ...HabitsApi, field: 'name' },
  bill: {
    path: '/finance/records',
    create: createRecord,
    update: updateRecord,
    remove: deleteRecord,
    rest: bill,
    field: 'description',
  },
  milestone: { path: '/milestones', ...MilestonesApi, rest: { date: '2026-03-05', category: 'life' }, field: 'title' },
  memory: { path: '/ai/memories', ...memoriesApi, rest: { kind: 'fact' }, field: 'content' },
  'tool server': {
    path: '/mcp-servers',
    ...McpServersApi,
    rest: { url: 'https://example.com/mcp', authType: 'none' },
    field: 'name',
  },
  'timed task': { path: '/schedule-tasks', ...ScheduleTasksApi, rest: daily, field: 'title' },
  project: {
    path: '/projects',
    ...ProjectsApi,
    remove: (id) => ProjectsApi.remove(id, { confirm: true }),
    field: 'name',
  },
  reward: {
    path: '/system/rewards',
    create: createRewardItem,
    update: updateRewardItem,
    remove: deleteRewardItem,
    rest: { icon: '🎁', cost: 10 },
    field: 'title',
  },
  'quick message': {
    path: '/users/me/custom-functions',
    create: createCustomFunction,
    update: updateCustomFunction,
    remove: deleteCustomFunction,
    rest: { prompt: '总结今天' },
    field: 'name',
  },
}

test.each(Object.entries(FORMS))(
  'a %s whose first response was lost exists only once, with the corrected text, until it is deleted',
  async (_, { path, create, update, remove, rest, field }) => {
    const server = createTestServer()
    await signInTo(server)
    const save = createFormSaver<object, { id: string }>({ create, update } as never)
    server.fail({ path, method: 'POST', drop: true, applied: true, times: 2 })
    await expect(save({ ...rest, [field]: '早市' })).rejects.toThrow()
    const { id } = await save({ ...rest, [field]: '集市' })
    const found = async () => {
      const headers = { Authorization: `Bearer ${localStorage.getItem('token')}` }
      const answer = await server.fetch(`${location.origin}/api${path}`, { headers })
      return JSON.stringify(await answer.json()).match(/早市|集市/g)
    }
    expect(await found()).toEqual(['集市'])
    expect(id).toBeTruthy()
    await remove(id)
    expect(await found()).toBeNull()
  },
)

test('a record that was being saved when the app was closed is not created again from a new form', async () => {
  const created = new Set<string>()
  type Answer = (id: string) => Promise<{ id: string }>
  const answers: Answer = async (id) => ({ id })
  const closesApp: Answer = () => new Promise(() => undefined)
  const fails: Answer = () => Promise.reject(new Error())
  const load = () => import('./createFormSaver')
  const saveFrom = (app: Awaited<ReturnType<typeof load>>, answer: Answer) =>
    app.createFormSaver<object, { id: string }>({
      create: ({ clientId }) => {
        created.add(clientId)
        return answer(clientId)
      },
      update: answer,
    })({ name: '公交', amount: 2 })

  void saveFrom(await load(), closesApp)
  vi.resetModules()
  const app = await load()
  await saveFrom(app, answers)
  expect(created.size).toBe(1)
  // While the app stays open, a new form is for another record, even if the last one could not be saved.
  await saveFrom(app, fails).catch(() => undefined)
  await saveFrom(app, answers)
  expect(created.size).toBe(3)
  // But if no response has arrived, the user enters the same record again.
  const { UnknownOutcome } = await import('@/core/http/UnknownOutcome')
  await saveFrom(app, () => Promise.reject(new UnknownOutcome())).catch(() => undefined)
  await saveFrom(app, answers)
  expect(created.size).toBe(4)
})

test('two tabs neither lose nor repeat a record', async () => {
  const created: string[] = []
  const openTab = async () => {
    vi.resetModules()
    const { createOnce } = await import('./createOnce')
    return (name: string, answer: Promise<unknown> = Promise.resolve()) =>
      createOnce(name, (clientId) => {
        created.push(`${name} ${clientId}`)
        return answer
      })
  }
  const first = await openTab()
  let answer = () => undefined as void
  const saving = first('公交', new Promise<void>((resolve) => (answer = resolve)))
  const second = await openTab()
  answer()
  await saving
  await second('公交')
  expect(new Set(created).size).toBe(2)

  // The first tab is closed during this request, and the second one saves something else.
  void first('地铁', new Promise(() => undefined))
  await second('午饭')
  await (
    await openTab()
  )('地铁')
  expect(new Set(created).size).toBe(4)
})
