import { apiClient } from '@/core/http/apiClient'
import { ProjectsApi, type CloudPc, type CloudPcState } from '@/services/ProjectsApi'
import { CloudPcControl } from './CloudPcControl'
import { availabilityOf, describeUpdateFailure, visualModeOf } from './cloudPcTexts'
import { defaultDiskSize, depositForSize, estimateDepositCredits, firstTierAbove } from './diskTexts'

afterEach(() => vi.restoreAllMocks())

const stopped: CloudPcState = { pc: { status: 'stopped' }, settings: { idleStopMinutes: 3, maxConcurrency: 2 } }

test('a response requested before "开机" does not restore "已关机", and a second tap sends nothing', async () => {
  let answer = (_state: CloudPcState) => {}
  vi.spyOn(ProjectsApi, 'cloudPc').mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const power = vi.spyOn(ProjectsApi, 'powerCloudPc').mockResolvedValue({ status: 'starting' })
  const control = new CloudPcControl()
  const loading = control.load()
  await Promise.all([control.act('start'), control.act('start')])
  answer(stopped)
  await loading
  expect(power).toHaveBeenCalledTimes(1)
  expect(control.store.getState()).toMatchObject({ pc: { status: 'starting' }, isLoading: false, pending: undefined })
})

test('a restart is shown until the PC is running again, and errors that are not in Chinese are replaced', async () => {
  const control = new CloudPcControl()
  const power = vi.spyOn(ProjectsApi, 'powerCloudPc').mockResolvedValue({ status: 'stopping' })
  await control.act('restart')
  expect(control.store.getState()).toMatchObject({ isRestarting: true, pending: undefined })
  vi.spyOn(ProjectsApi, 'cloudPc').mockResolvedValue({ pc: { status: 'running' } })
  await control.load({ isBackground: true })
  expect(control.store.getState().isRestarting).toBe(false)
  power.mockRejectedValueOnce(new Error('node is busy')).mockRejectedValueOnce(new Error('有任务执行中'))
  await control.act('stop')
  expect(control.store.getState().actionError).toBe('关机失败，请稍后重试')
  await control.act('stop')
  expect(control.store.getState()).toMatchObject({ actionError: '有任务执行中', pc: { status: 'running' } })
})

test('a restart whose response was lost is not reported as failed', async () => {
  vi.spyOn(apiClient, 'post').mockRejectedValue(new TypeError('Failed to fetch'))
  vi.spyOn(ProjectsApi, 'cloudPc').mockResolvedValue({ pc: { status: 'running' } })
  const control = new CloudPcControl()
  await control.act('restart')
  expect(control.store.getState().actionError).toContain('可能已经完成')
})

test('when the server refuses a disk, the state stays the same and the reason is shown', async () => {
  vi.spyOn(ProjectsApi, 'cloudPc').mockResolvedValue({ ...stopped, diskOptions: { balance: 100 } })
  vi.spyOn(apiClient, 'post').mockRejectedValue(new Error('积分不足，需要 360 积分'))
  const control = new CloudPcControl()
  await control.load()
  expect(await control.changeDisk('init', 100)).toBe(false)
  expect(control.store.getState()).toMatchObject({
    disk: null,
    diskOptions: { balance: 100 },
    diskError: '积分不足，需要 360 积分',
    diskWork: undefined,
  })
})

test('a disk is shown as created when only the response was lost, and network errors are shown in Chinese', async () => {
  const paid: CloudPcState = { disk: { sizeGb: 100, status: 'active' }, diskOptions: { balance: 428 } }
  const read = vi.spyOn(ProjectsApi, 'cloudPc').mockResolvedValueOnce({ ...stopped, diskOptions: { balance: 500 } })
  vi.spyOn(apiClient, 'post').mockRejectedValue(new TypeError('Failed to fetch'))
  const control = new CloudPcControl()
  await control.load()
  read.mockResolvedValueOnce(stopped)
  expect(await control.changeDisk('init', 100)).toBe(false)
  expect(control.store.getState().diskError).toBe('磁盘初始化失败，请稍后重试')
  read.mockResolvedValueOnce({ ...stopped, ...paid })
  expect(await control.changeDisk('init', 100)).toBe(true)
  expect(control.store.getState()).toMatchObject(paid)
})

test('a disk that did not grow is not reported as expanded, although its deposit lasts longer at each request', async () => {
  const stateWith = (paidUntil: string) => ({ disk: { sizeGb: 20, status: 'active', paidUntil } }) as CloudPcState
  vi.spyOn(ProjectsApi, 'cloudPc')
    .mockResolvedValueOnce(stateWith('2026-07-01T00:00:00.000Z'))
    .mockResolvedValueOnce(stateWith('2026-07-01T00:00:03.000Z'))
  vi.spyOn(apiClient, 'post').mockRejectedValue(new TypeError('Failed to fetch'))
  const control = new CloudPcControl()
  await control.load()
  expect(await control.changeDisk('expand', 50)).toBe(false)
  expect(control.store.getState().diskError).toBe('磁盘扩容失败，请稍后重试')
})

test('the available actions follow from the state, unless the server names them', () => {
  const running: CloudPc = { status: 'running', nodeOnline: true, node: { updateAvailable: true } }
  expect(availabilityOf(null)).toEqual({ start: true, stop: false, restart: false, update: false })
  expect(availabilityOf(running)).toEqual({ start: false, stop: true, restart: true, update: true })
  expect(availabilityOf({ ...running, power: { canStop: false } })).toMatchObject({ stop: false, restart: true })
  expect(Object.values(availabilityOf(undefined))).not.toContain(true)
  expect([visualModeOf(null, undefined), visualModeOf(running, 'restart')]).toEqual(['unprovisioned', 'restarting'])
  const failed = { updateStatus: 'failed', currentBuildId: '1', latestBuildId: '2' } as const
  expect(describeUpdateFailure({ ...failed, updateError: ' 磁盘满了 ' })).toBe('更新失败：磁盘满了')
  expect(describeUpdateFailure({ ...failed, updateError: '' })).toBe('更新失败，请重试')
  expect(describeUpdateFailure({ ...failed, latestBuildId: '1' })).toBeUndefined()
})

test('deposits and sizes', () => {
  const tiers = [20, 50, 100, 200].map((sizeGb) => ({ sizeGb, depositCredits: sizeGb * 3 }))
  const options = { tiers, minSizeGb: 20, maxSizeGb: 500, defaultSizeGb: 900, creditsPerGbHour: 0.01 }
  expect(estimateDepositCredits(100, 0.01)).toBe(360)
  expect([depositForSize(options, 50), depositForSize(options, 60)]).toEqual([150, 216])
  expect([defaultDiskSize(options), firstTierAbove(options, 50), firstTierAbove(options, 200)]).toEqual([
    20,
    100,
    undefined,
  ])
})
