import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { clearAllData } from '@/localdata/db'
import { drainOutbox } from '@/localdata/outbox/drainOutbox'
import { countPendingOutbox } from '@/localdata/outbox/outbox'
import { WorkoutApi, type WorkoutPlan } from '@/services/WorkoutApi'
import { createTestServer } from '../../../../server/testServer'
import { recordRun, sendWaitingRun } from './recordRun'

test('a run whose answer was lost waits on the device, and stands once in the history', async () => {
  appLogger.enableConsoleLog = false
  await clearAllData()
  const server = createTestServer()
  const { user, token } = await server.signIn('13800000001')
  const connect = () => vi.stubGlobal('fetch', (url: string, init: RequestInit) => server.fetch(url, init))
  connect()
  apiClient.setToken(token)
  localStorage.setItem('userId', user.id)
  const steps = [{ title: '深蹲', type: 'time', durationSeconds: 30, sets: 1 }]
  const plan = await apiClient.post<WorkoutPlan>('/workout/plans', { title: '早操', steps })

  vi.stubGlobal('fetch', async (url: string, init: RequestInit) => {
    await server.fetch(url, init)
    throw new TypeError('Failed to fetch')
  })
  await recordRun(undefined, { plan, seconds: 30, done: [0], hasReachedEnd: true })
  expect(await countPendingOutbox()).toBe(1)
  connect()
  expect(await drainOutbox({ send: sendWaitingRun })).toMatchObject({ succeeded: [{ entity: 'workout-session' }] })
  expect(await WorkoutApi.getSessions()).toMatchObject([{ actualSeconds: 30, completedSteps: 1 }])
})
