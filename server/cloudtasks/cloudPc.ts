/**
 * The user's simulated cloud PC, which holds the folders of the projects. Its record doesn't store its status, but the
 * times at which it was told to start, stop or update. The status is computed from these times and the clock, so it is
 * right even after the server was off for a while.
 */
import { creditsOf } from '../credits.ts'
import { ApiError, badRequest } from '../http/errors.ts'
import { oneRecordPerUser } from '../storage/oneRecordPerUser.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { jobsOf } from './jobs.ts'

interface CloudPcFields {
  /** When the cloud PC was first started. */
  madeAt: string | null
  /**
   * Null while the cloud PC is off. During a restart this time lies in the future: until then the cloud PC is shutting
   * down.
   */
  startedAt: string | null
  stoppedAt: string | null
  /** The time up to which the running cloud PC has been charged. */
  chargedUntil: string | null
  /** The latest software update, and the error message if it fails. */
  update: { at: string; error: string | null } | null
  /** With 0 the cloud PC never turns itself off. */
  idleStopMinutes: number
  /** How many of the user's tasks can run at the same time. */
  maxConcurrency: number
}

const STARTING_MS = 3_000
const STOPPING_MS = 5_000
const UPDATING_MS = 30_000
/** While the cloud PC is on, each period of this length costs one credit. */
const CHARGED_MS = 10 * 60_000
const FIRST_BUILD = '2026.11'
const LATEST_BUILD = '2026.12'
const MAX_CONCURRENCY = 20

const machineOf = (world: World) =>
  oneRecordPerUser<CloudPcFields>(world, 'cloudPcs', {
    madeAt: null,
    startedAt: null,
    stoppedAt: null,
    chargedUntil: null,
    update: null,
    idleStopMinutes: 3,
    maxConcurrency: 2,
  })

const isoOf = (moment: number) => new Date(moment).toISOString()
const timeOf = (moment: string | null | undefined) => (moment ? Date.parse(moment) : 0)

function statusOf({ madeAt, startedAt, stoppedAt }: CloudPcFields, now: number, pace: number) {
  if (!startedAt) {
    if (now < timeOf(stoppedAt) + STOPPING_MS * pace) return 'stopping'
    return madeAt || stoppedAt ? 'stopped' : undefined
  }
  if (now < timeOf(startedAt)) return 'stopping'
  if (now >= timeOf(startedAt) + STARTING_MS * pace) return 'running'
  return startedAt === madeAt ? 'provisioning' : 'starting'
}

/** The number of running tasks. While there are any, the cloud PC can't be stopped. */
const countRunning = (world: World, userId: string): number =>
  jobsOf(world)
    .all(userId)
    .filter(({ status }) => status === 'running').length

/** The state of the user's cloud PC at the time `now`. */
export function cloudPcOf(world: World, userId: string, now = Date.now()) {
  const machine = machineOf(world)
  const fields = machine.read(userId)
  const { startedAt, stoppedAt, madeAt, update, idleStopMinutes, maxConcurrency } = fields
  const status = statusOf(fields, now, world.pace)
  const updatedAt = update && timeOf(update.at) + UPDATING_MS * world.pace
  const isUpdating = !!updatedAt && now < updatedAt
  return {
    status,
    isOn: status === 'running' && !isUpdating,
    /** When the latest start is complete. */
    readyAt: timeOf(startedAt) + STARTING_MS * world.pace,
    settings: { idleStopMinutes, maxConcurrency },
    /** When the latest software update is complete. */
    updatedAt,
    updateStatus: isUpdating ? 'updating' : update?.error ? 'failed' : 'done',
    updateError: update?.error ?? null,
    /** Does nothing if the cloud PC is on or starting already. */
    start: () => {
      if (startedAt) return
      // If the cloud PC is still shutting down, it starts after that.
      const at = isoOf(Math.max(now, timeOf(stoppedAt) + STOPPING_MS * world.pace))
      machine.change(userId, { startedAt: at, madeAt: madeAt ?? stoppedAt ?? at })
    },
    stop: () => {
      if (startedAt) machine.change(userId, { startedAt: null, stoppedAt: isoOf(now) })
    },
  } as const
}

export function describeCloudPc(world: World, userId: string, now = Date.now()) {
  const { status, isOn, updatedAt, updateStatus, updateError, settings } = cloudPcOf(world, userId, now)
  if (!status) return { pc: null, settings: null }
  const runningTaskCount = countRunning(world, userId)
  const isFree = runningTaskCount === 0
  const currentBuildId = updatedAt && updateStatus === 'done' ? LATEST_BUILD : FIRST_BUILD
  const updateAvailable = currentBuildId !== LATEST_BUILD
  const pc = {
    status,
    nodeOnline: isOn,
    runningTaskCount,
    node: {
      currentBuildId,
      latestBuildId: LATEST_BUILD,
      updateAvailable,
      updateStatus,
      updateError,
      updatedAt: updatedAt && isoOf(updatedAt),
    },
    power: {
      canStart: status === 'stopped',
      canStop: (isOn || status === 'starting') && isFree,
      canRestart: isOn && isFree,
      canUpdate: isOn && isFree && updateAvailable,
    },
  }
  return { pc, settings }
}

/** Throws a refusal if the action isn't allowed now, for example because it would interrupt a running task. */
function refuseUnless(isAllowed: boolean, world: World, userId: string, what: string): void {
  if (isAllowed) return
  const reason = countRunning(world, userId) ? `有任务执行中，结束后才能${what}` : `云电脑现在不能${what}`
  throw new ApiError(409, reason, 'CLOUD_PC_BUSY')
}

export function switchPower(world: World, userId: string, action: unknown): void {
  const now = Date.now()
  const { start, stop } = cloudPcOf(world, userId, now)
  const { power } = describeCloudPc(world, userId, now).pc ?? {}
  if (action === 'start') start()
  else if (action === 'stop') {
    refuseUnless(!!power?.canStop, world, userId, '关机')
    stop()
  } else if (action === 'restart') {
    refuseUnless(!!power?.canRestart, world, userId, '重启')
    machineOf(world).change(userId, { startedAt: isoOf(now + STOPPING_MS * world.pace) })
  } else throw badRequest('没有这个操作')
}

/** With `error` the update fails with this message. Only tests use it. */
export function updateSoftware(world: World, userId: string, error: string | null = null) {
  const { node, power } = describeCloudPc(world, userId).pc ?? {}
  const isNeedless = node && (node.updateStatus === 'updating' || !node.updateAvailable)
  if (!isNeedless) {
    refuseUnless(!!power?.canUpdate, world, userId, '更新')
    machineOf(world).change(userId, { update: { at: isoOf(Date.now()), error } })
  }
  const status = isNeedless ? node.updateStatus : 'updating'
  return { status, currentBuildId: node?.currentBuildId, latestBuildId: LATEST_BUILD }
}

export function changeSettings(world: World, userId: string, sent: Fields) {
  const { idleStopMinutes, maxConcurrency } = { ...cloudPcOf(world, userId).settings, ...sent } as CloudPcFields
  if (!Number.isInteger(idleStopMinutes) || idleStopMinutes < 0) throw badRequest('自动关机时间不正确')
  if (!Number.isInteger(maxConcurrency) || maxConcurrency < 1 || maxConcurrency > MAX_CONCURRENCY)
    throw badRequest(`请输入 1~${MAX_CONCURRENCY} 之间的整数`)
  machineOf(world).change(userId, { idleStopMinutes, maxConcurrency })
  return { idleStopMinutes, maxConcurrency }
}

/** Charges for running cloud PCs, and turns off those that have been idle for as long as their user allows. */
export function maintainCloudPcs(world: World, now: number): void {
  for (const { userId, chargedUntil } of world.records.table<CloudPcFields>('cloudPcs').ofAllUsers()) {
    const { status, readyAt, settings, updatedAt } = cloudPcOf(world, userId, now)
    if (status !== 'running') continue
    const ends = jobsOf(world)
      .all(userId)
      .map(({ completedAt }) => timeOf(completedAt))
    const idleSince = Math.max(readyAt, updatedAt ?? 0, ...ends)
    const stopAt = idleSince + settings.idleStopMinutes * 60_000
    const isLeft = settings.idleStopMinutes > 0 && now >= stopAt && !countRunning(world, userId)
    // If the server was off meanwhile, the cloud PC is charged only until the time at which it would have stopped by
    // itself.
    charge(world, userId, Math.max(timeOf(chargedUntil), readyAt), isLeft ? stopAt : now)
    if (isLeft) cloudPcOf(world, userId, stopAt).stop()
  }
}

function charge(world: World, userId: string, from: number, until: number): void {
  const parts = Math.floor((until - from) / CHARGED_MS)
  if (parts <= 0) return
  machineOf(world).change(userId, { chargedUntil: isoOf(from + parts * CHARGED_MS) })
  creditsOf(world, userId).charge(parts, 'cloud_pc_runtime')
}
