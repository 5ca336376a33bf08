import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { taskBook } from '../../server/growth/tasks'
import { createRunDecision } from '../../server/resources/decisions'
import { createTestServer } from '../../server/testServer'
import { ConnectorsApi } from './ConnectorsApi'
import { driveApi } from './driveApi'
import { GoalsApi } from './GoalsApi'
import { HabitsApi } from './HabitsApi'
import { SystemApi } from './SystemApi'
import { TrackingApi } from './TrackingApi'

let server: ReturnType<typeof createTestServer>
let userId: string

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  server = createTestServer()
  userId = (await signInTo(server)).id
})

const records = (table: string) => server.records(table, userId).length

/** The path of the write; what makes it ready; what the server has of it afterwards. */
const WRITES: [string, string, () => Promise<() => Promise<unknown>>, () => unknown, unknown][] = [
  [
    'a task that is accepted',
    '/system/tasks',
    async () => {
      await GoalsApi.create({ title: '跑完半马' })
      const [task] = taskBook(server.world, userId).list()
      return () => SystemApi.acceptTask(task!.id)
    },
    () => records('todos'),
    1,
  ],
  [
    'a decision',
    '/tracking/decisions',
    async () => {
      const { decisionId } = createRunDecision(server.world, userId)
      return () => TrackingApi.chooseDecision(decisionId, 'evening')
    },
    () => records('todos'),
    1,
  ],
  [
    'a connection',
    '/connectors',
    async () => () =>
      ConnectorsApi.create({ vendor: 'wecom', name: '公司', credentials: { corpId: 'corp', secret: 'secret' } }),
    () => records('connectors'),
    1,
  ],
  [
    'the end of a habit',
    '/habits',
    async () => {
      const { id } = await HabitsApi.create({ name: '早起', description: '' })
      return () => HabitsApi.remove(id)
    },
    () => records('habits'),
    0,
  ],
  [
    'the end of a folder',
    '/drive/folders',
    async () => {
      const { id } = await driveApi.createFolder('合同')
      return () => driveApi.deleteFolder(id)
    },
    () => records('driveFolders'),
    0,
  ],
]

test.each(WRITES)('%s whose answer was lost is told as done, and done once', async (...row) => {
  const [, path, prepare, result, expected] = row
  const write = await prepare()
  server.fail({ path, drop: true, applied: true, times: 1 })
  await write()
  expect(result()).toBe(expected)
})
