import { waitFor } from '@testing-library/react'
import { apiClient } from '@/core/http/apiClient'
import { appLogger } from '@/core/log/appLogger'
import { signInTo } from '@/core/session/testSession'
import { clearAllData } from '@/localdata/db'
import { drainOutbox } from '@/localdata/outbox/drainOutbox'
import { countPendingOutbox } from '@/localdata/outbox/outbox'
import { WorkoutApi, type WorkoutPlan } from '@/services/WorkoutApi'
import { createTestServer } from '../../../../server/testServer'
import { recordRun, sendWaitingRun } from './recordRun'

const server = createTestServer()
let plan: WorkoutPlan

beforeEach(async () => {
  appLogger.enableConsoleLog = false
  await clearAllData()
  await signInTo(server)
  const steps = [{ title: '深蹲', type: 'time', durationSeconds: 30, sets: 1 }]
  plan = await apiClient.post<WorkoutPlan>('/workout/plans', { title: '早操', steps })
})
afterEach(() => server.dispose())

const record = () => recordRun(undefined, { plan, seconds: 30, done: [0], hasReachedEnd: true })
const history = async () => (await WorkoutApi.getSessions()).map(({ actualSeconds }) => actualSeconds)

test.each([
  ['whose response was lost', { drop: true, applied: true }],
  ['that ended after the session had expired', { status: 401, code: 'TOKEN_REVOKED' }],
])('a run %s stays in the outbox, and is recorded only once', async (_, fault) => {
  server.fail({ path: '/workout/sessions', method: 'POST', times: 1, ...fault })
  await record()
  expect(await countPendingOutbox()).toBe(1)
  expect(await drainOutbox({ send: sendWaitingRun })).toMatchObject({ succeeded: [{ entity: 'workout-session' }] })
  expect(await history()).toEqual([30])
})

test('a run is stored on the device before the server responds, and removed afterwards', async () => {
  server.fail({ path: '/workout/sessions', method: 'POST', delay: 300, times: 1 })
  const recording = record()
  await waitFor(async () => expect(await countPendingOutbox()).toBe(1))
  expect(await history()).toEqual([])
  await recording
  expect([await countPendingOutbox(), await history()]).toEqual([0, [30]])
})
