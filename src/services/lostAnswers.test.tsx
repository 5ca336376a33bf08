import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { growthTasksOf } from '../../server/growth/tasks'
import { createRunDecision } from '../../server/resources/decisions'
import { createTestServer } from '../../server/testServer'
import { ConnectorsApi } from './ConnectorsApi'
import { driveApi } from './driveApi'
import { financeApi } from './financeApi'
import { GoalsApi } from './GoalsApi'
import { GroupsApi } from './GroupsApi'
import { HabitsApi } from './HabitsApi'
import { memoriesApi } from './memoriesApi'
import { MilestonesApi } from './MilestonesApi'
import { ProjectsApi } from './ProjectsApi'
import { SearchApi } from './SearchApi'
import { SoulApi } from './SoulApi'
import { SystemApi } from './SystemApi'
import { TrackingApi } from './TrackingApi'
import { UsersApi } from './UsersApi'

let server: ReturnType<typeof createTestServer>
let userId: string

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  server = createTestServer()
  userId = (await signInTo(server)).id
})

const records = (table: string) => server.records(table, userId).length

/**
 * The test's title, the path of the request, a function that prepares the request, a function that reads the result
 * from the server, and the expected result.
 */
const WRITES: [string, string, () => Promise<() => Promise<unknown>>, () => unknown, unknown][] = [
  [
    'accepting a task',
    '/system/tasks',
    async () => {
      await GoalsApi.create({ title: '跑完半马' })
      const [task] = growthTasksOf(server.world, userId).list()
      return () => SystemApi.acceptTask(task!.id)
    },
    () => records('todos'),
    1,
  ],
  [
    'choosing an option of a decision',
    '/tracking/decisions',
    async () => {
      const { decisionId } = createRunDecision(server.world, userId)
      return () => TrackingApi.chooseDecision(decisionId, 'evening')
    },
    () => records('todos'),
    1,
  ],
  [
    'creating a connection',
    '/connectors',
    async () => () =>
      ConnectorsApi.create({ vendor: 'wecom', name: '公司', credentials: { corpId: 'corp', secret: 'secret' } }),
    () => records('connectors'),
    1,
  ],
  [
    'deleting a habit',
    '/habits',
    async () => {
      const { id } = await HabitsApi.create({ name: '早起', description: '' })
      return () => HabitsApi.remove(id)
    },
    () => records('habits'),
    0,
  ],
  [
    'deleting a folder',
    '/drive/folders',
    async () => {
      const { id } = await driveApi.createFolder('合同')
      return () => driveApi.deleteFolder(id)
    },
    () => records('driveFolders'),
    0,
  ],
]

test.each(WRITES)('%s succeeds after a lost response, and happens only once', async (...row) => {
  const [, path, prepare, result, expected] = row
  const write = await prepare()
  server.fail({ path, drop: true, applied: true, times: 1 })
  await write()
  expect(result()).toBe(expected)
})

const newProject = () => ProjectsApi.create({ name: '春游' })
const newHabit = () => HabitsApi.create({ name: '早起' })
const newGroup = () => GroupsApi.createGroup({ name: '看海', type: 'free' })

/** Functions that prepare the server and return the request to test, one for each service. */
const CHANGES: Record<string, () => Promise<() => Promise<unknown>>> = {
  'checking in a habit': async () => {
    const { id } = await newHabit()
    return () => HabitsApi.checkIn(id)
  },
  'pinning a project': async () => {
    const { id } = await newProject()
    return () => ProjectsApi.updatePin(id, true)
  },
  'starting the cloud PC': async () => () => ProjectsApi.powerCloudPc('start'),
  'renaming a group': async () => {
    const { id } = await newGroup()
    return () => GroupsApi.updateGroup(id, { name: '看山' })
  },
  'recalling a message': async () => {
    const { id } = await newGroup()
    const message = await GroupsApi.sendMessage(id, { type: 'text', content: '你好' })
    return () => GroupsApi.recallMessage(id, message.id)
  },
  'renaming a folder': async () => {
    const { id } = await driveApi.createFolder('合同')
    return () => driveApi.renameFolder(id, '旧合同')
  },
  'creating a memory': async () => () => memoriesApi.create({ content: '不吃香菜', kind: 'fact', pinned: false }),
  'creating a milestone': async () => () =>
    MilestonesApi.create({ title: '毕业', date: '2026-03-05', category: 'life' }),
  'creating a bill': async () => () =>
    financeApi.createRecord({
      amount: 18,
      type: 'expense',
      category: '餐饮',
      date: '2026-03-05',
      description: '',
      clientId: 'bill',
    }),
  'changing a reward': async () => {
    const reward = { title: '看电影', icon: '🎁', cost: 10 }
    const { id } = await SystemApi.createRewardItem(reward)
    return () => SystemApi.updateRewardItem(id, { ...reward, cost: 20 })
  },
  'reordering goals': async () => {
    const { id } = await GoalsApi.create({ title: '跑完半马' })
    return () => GoalsApi.reorder([{ id, order: 1 }])
  },
  'refreshing the description of the user': async () => SoulApi.refreshUserSoul,
  'clearing the search history': async () => SearchApi.clearHistory,
  'changing settings': async () => () => UsersApi.updateSettings({ theme: 'dark' }),
}

test.each(Object.entries(CHANGES))('%s succeeds after a lost response', async (_, prepare) => {
  const write = await prepare()
  server.fail({ path: '/', drop: true, applied: true, times: 1 })
  await expect(write()).resolves.not.toThrow()
})
