/** The cloud PC's disk. The user pays for it with credits every day, and with the deposit when no credits are left. */
import { creditsOf } from '../credits.ts'
import { ApiError, badRequest } from '../http/errors.ts'
import { addMessage } from '../messages.ts'
import { oneRecordPerUser } from '../storage/oneRecordPerUser.ts'
import type { Fields } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { removeFolder } from './projects/folder.ts'
import { projectsOf } from './projects/projectRecords.ts'

interface DiskFields {
  /** 0 until the user has set up the disk. */
  sizeGb: number
  /** The remaining deposit, in credits. */
  deposit: number
  chargedUntil: string | null
  /** When the deposit was used up. */
  endedAt: string | null
  /** When the files were deleted, some days after `endedAt`. */
  releasedAt?: string | null
}

const DAY_MS = 24 * 3600_000
const CREDITS_PER_GB_HOUR = 0.01
const RETENTION_DAYS = 15
const ARCHIVE_DAYS = 7
const SMALLEST_GB = 20
const LARGEST_GB = 500
const TIERS = [20, 50, 100, 200]

const disksOf = (world: World) =>
  oneRecordPerUser<DiskFields>(world, 'cloudPcDisks', { sizeGb: 0, deposit: 0, chargedUntil: null, endedAt: null })

/** Floating-point errors are rounded away first: otherwise a cost of exactly 360 could become 361. */
const costOf = (sizeGb: number, hours: number) =>
  Math.ceil(Math.round(sizeGb * hours * CREDITS_PER_GB_HOUR * 100) / 100)
const depositFor = (sizeGb: number) => costOf(sizeGb, 24 * RETENTION_DAYS)

const keptUntil = (endedAt: string): number => Date.parse(endedAt) + ARCHIVE_DAYS * DAY_MS

export function describeDisk(world: World, userId: string, now = Date.now()) {
  const { sizeGb, deposit, endedAt } = disksOf(world).read(userId)
  const keptTo = endedAt ? keptUntil(endedAt) : 0
  const hours = sizeGb ? Math.floor(deposit / (sizeGb * CREDITS_PER_GB_HOUR)) : 0
  const disk = sizeGb > 0 && {
    sizeGb,
    status: !endedAt ? 'active' : now < keptTo ? 'exhausted' : 'released',
    remainingCredits: deposit,
    remainingHours: hours,
    paidUntil: endedAt ?? new Date(now + hours * 3600_000).toISOString(),
    snapshotKeptUntil: now < keptTo ? new Date(keptTo).toISOString() : null,
  }
  const diskOptions = {
    tiers: TIERS.map((size) => ({ sizeGb: size, depositCredits: depositFor(size) })),
    minSizeGb: SMALLEST_GB,
    maxSizeGb: LARGEST_GB,
    defaultSizeGb: TIERS[0],
    creditsPerGbHour: CREDITS_PER_GB_HOUR,
    retentionDays: RETENTION_DAYS,
    archiveRetentionDays: ARCHIVE_DAYS,
    balance: creditsOf(world, userId).balance(),
  }
  return { disk: disk || null, diskOptions }
}

function readSize(sent: unknown, least = SMALLEST_GB): number {
  if (!Number.isInteger(sent) || Number(sent) < least || Number(sent) > LARGEST_GB)
    throw badRequest(`请输入 ${least}~${LARGEST_GB} 之间的整数`)
  return Number(sent)
}

/** Pays the deposit and saves `changes`. If the user has too few credits, `spend` throws and nothing is saved. */
function hold(world: World, userId: string, credits: number, changes: Partial<DiskFields>) {
  creditsOf(world, userId).spend(credits, 'project_disk')
  disksOf(world).change(userId, changes)
  return describeDisk(world, userId)
}

export function setUpDisk(world: World, userId: string, sent: Fields) {
  const sizeGb = readSize(sent.sizeGb)
  const known = disksOf(world).read(userId)
  // The app repeats the request if it didn't receive the response. So a disk that already has this size is no error.
  if (known.sizeGb === sizeGb) return describeDisk(world, userId)
  if (known.sizeGb) throw new ApiError(409, '磁盘已经初始化，只能扩容', 'DISK_EXISTS')
  if (sent.acceptDiskPolicy !== true) throw badRequest('请先同意磁盘押金与到期策略')
  const deposit = depositFor(sizeGb)
  return hold(world, userId, deposit, { sizeGb, deposit, chargedUntil: new Date().toISOString(), endedAt: null })
}

export function expandDisk(world: World, userId: string, sent: unknown) {
  const { sizeGb, deposit, endedAt } = disksOf(world).read(userId)
  if (!sizeGb || endedAt)
    throw new ApiError(409, sizeGb ? '磁盘已到期，续费后才能扩容' : '请先初始化磁盘', 'DISK_NOT_ACTIVE')
  if (sent === sizeGb) return describeDisk(world, userId)
  const wanted = readSize(sent, sizeGb + 1)
  const more = depositFor(wanted) - depositFor(sizeGb)
  return hold(world, userId, more, { sizeGb: wanted, deposit: deposit + more })
}

export function renewDisk(world: World, userId: string) {
  const { sizeGb, endedAt } = disksOf(world).read(userId)
  if (!endedAt) return describeDisk(world, userId)
  const deposit = depositFor(sizeGb)
  const chargedUntil = new Date().toISOString()
  return hold(world, userId, deposit, { deposit, chargedUntil, endedAt: null, releasedAt: null })
}

/** Deletes the folders of all projects for good. Their conversations are kept. */
async function release(world: World, userId: string, now: number): Promise<void> {
  for (const { id } of projectsOf(world).all(userId)) await removeFolder(world, userId, id)
  disksOf(world).change(userId, { releasedAt: new Date(now).toISOString() })
}

export function chargeDisks(world: World, now: number): void {
  for (const disk of world.records.table<DiskFields>('cloudPcDisks').ofAllUsers()) {
    const { userId, sizeGb, deposit, chargedUntil, endedAt, releasedAt } = disk
    if (endedAt && !releasedAt && now >= keptUntil(endedAt)) void release(world, userId, now)
    const from = Date.parse(chargedUntil ?? '')
    const days = Math.floor((now - from) / DAY_MS)
    if (endedAt || !(days > 0)) continue
    const cost = costOf(sizeGb, 24 * days)
    const rest = Math.max(deposit - (cost - Math.min(cost, creditsOf(world, userId).balance())), 0)
    // Saved before the credits are charged: if the server crashes in between, the user isn't charged twice.
    disksOf(world).change(userId, {
      deposit: rest,
      chargedUntil: new Date(from + days * DAY_MS).toISOString(),
      endedAt: rest > 0 ? null : new Date(now).toISOString(),
    })
    creditsOf(world, userId).charge(cost, 'project_disk')
    if (rest <= 0)
      addMessage(world, userId, {
        role: 'assistant',
        noticeType: 'cloud_pc_disk_expiry',
        content: `云电脑的磁盘押金用完了，工作区快照再保留 ${ARCHIVE_DAYS} 天，续费后可以恢复。`,
      })
  }
}
