/**
 * The ledger of credits. Everything that earns or costs credits is booked here, so the balance always agrees with the
 * batches (credits that expire together) and with the entries (the history).
 */
import { accountsOf } from './accounts/accounts.ts'
import { ApiError } from './http/errors.ts'
import type { Stored } from './storage/RecordStore.ts'
import { dayAfter, userClock } from './userClock.ts'
import type { World } from './World.ts'

/** Credits that were granted together and expire together. The balance is the sum of all batches. */
interface CreditBatch {
  /** "monthly" for the monthly grant, otherwise where the credits came from. */
  kind: string
  label: string
  amount: number
  remaining: number
  expiresAt?: string
  note?: string
  /** YYYY-MM. Only for the monthly grant, and for batches to which all small rewards of a month are added. */
  month?: string
  times?: number
}

interface CreditEntry {
  type: 'grant_monthly' | 'lapse' | 'consume' | 'reward' | 'adjust' | 'refund'
  /** What the credits were for, such as "chat" or "sandbox_job". */
  scene?: string
  /** Below 0 for credits spent. */
  amount: number
  balanceAfter: number
}

interface Gain {
  type?: Exclude<CreditEntry['type'], 'consume' | 'lapse'>
  scene?: string
  label: string
  kind?: string
  note?: string
  expiresAt?: string
  /** YYYY-MM. Gains of this month with the same label are added to one batch. */
  month?: string
  /** The note of such a batch says how many gains it contains, as in "3 天". This is the unit of that number. */
  unit?: '天' | '次'
}

const WELCOME = 500
const MONTHLY = 100
/**
 * How long a used-up batch is still listed. Longer than any month, so that the monthly grant is listed until it
 * expires.
 */
const SPENT_SHOWN_MS = 32 * 24 * 3600_000

export function creditsOf(world: World, userId: string) {
  const batches = world.records.table<CreditBatch>('creditBatches')
  const entries = world.records.table<CreditEntry>('creditEntries')

  /**
   * Batches that have not expired, in the order in which they are spent: the one that expires first, then the oldest.
   */
  const living = () => {
    const all = batches.all(userId).filter(({ expiresAt }) => !expiresAt || Date.parse(expiresAt) > Date.now())
    return all.sort((a, b) => (a.expiresAt ?? '9999').localeCompare(b.expiresAt ?? '9999'))
  }
  const sum = () => living().reduce((total, { remaining }) => total + remaining, 0)

  function add(amount: number, { type = 'reward', scene, kind = type, unit = '天', ...batch }: Gain): void {
    const { label, month } = batch
    const begun = month && batches.all(userId).find((each) => each.label === label && each.month === month)
    if (begun) {
      const times = (begun.times ?? 1) + 1
      const grown = { amount: begun.amount + amount, remaining: begun.remaining + amount }
      batches.update(begun, { ...grown, times, note: `${times} ${unit}` })
    } else batches.insert(userId, { ...batch, kind, amount, remaining: amount })
    entries.insert(userId, { type, scene, amount, balanceAfter: sum() })
  }

  /**
   * Adds the grant for the current month in the user's time zone. There is none for the month in which the account was
   * created: it has the welcome credits.
   */
  function grantMonth(last: (CreditBatch & Stored) | undefined): void {
    const clock = userClock(world, userId)
    const month = clock.day().slice(0, 7)
    // After a flight west the user may be back in the previous month, which already had its grant.
    if (month <= (last?.month ?? clock.day(accountsOf(world).find(userId)?.createdAt).slice(0, 7))) return
    const now = new Date().toISOString()
    // After a flight east the new month may begin before the last grant expires. That grant ends now.
    if (last && last.expiresAt! > now) batches.update(last, { expiresAt: now })
    if (last?.remaining)
      entries.insert(userId, { type: 'lapse', scene: 'system', amount: -last.remaining, balanceAfter: sum() })
    const next = `${dayAfter(`${month}-01`, 31).slice(0, 7)}-01`
    const expiresAt = new Date(clock.at(next, '00:00')).toISOString()
    add(MONTHLY, { type: 'grant_monthly', scene: 'system', kind: 'monthly', label: '每月赠送', month, expiresAt })
  }

  const known = batches.all(userId)
  if (!known.length) add(WELCOME, { scene: 'system', kind: 'welcome', label: '新人赠送' })
  grantMonth(known.reverse().find(({ kind }) => kind === 'monthly'))

  function take(amount: number, scene: string): void {
    let rest = amount
    for (const batch of living()) {
      const part = Math.min(rest, batch.remaining)
      if (part > 0) batches.update(batch, { remaining: batch.remaining - part })
      rest -= part
    }
    entries.insert(userId, { type: 'consume', scene, amount: -amount, balanceAfter: sum() })
  }

  return {
    balance: sum,
    batches: () =>
      living().filter(
        ({ remaining, updatedAt }) => remaining > 0 || Date.parse(updatedAt) > Date.now() - SPENT_SHOWN_MS,
      ),
    /** The newest first. */
    entries: (): (CreditEntry & Stored)[] => entries.all(userId).reverse(),
    earn(amount: number, gain: Gain): void {
      if (amount > 0) add(amount, gain)
    },
    /** For purchases. Throws when the balance is too low, and takes nothing then. */
    spend(amount: number, scene: string): void {
      if (amount > sum()) throw new ApiError(402, `积分不足，需要 ${amount} 积分`, 'INSUFFICIENT_CREDITS')
      if (amount > 0) take(amount, scene)
    },
    /**
     * For work that is already done. Takes as much of `amount` as the balance allows, and returns how much that was.
     */
    charge(amount: number, scene: string): number {
      const charged = Math.min(amount, sum())
      if (charged > 0) take(charged, scene)
      return charged
    },
  }
}
