/** The one ledger of credits: whatever earns or costs some writes here, so balance, batches and entries always agree. */
import { accountsOf } from './accounts/accounts.ts'
import { Refusal } from './http/refusals.ts'
import type { Stored } from './storage/RecordStore.ts'
import { dayAfter, userClock } from './userClock.ts'
import type { World } from './World.ts'

/** A part of the balance. */
interface CreditBatch {
  /** "monthly" for the periodic grant, else where it came from. */
  kind: string
  label: string
  amount: number
  remaining: number
  expiresAt?: string
  note?: string
  /** Rewards that come often are summed up by month. Of the periodic grant: the one that it is for. */
  month?: string
  times?: number
}

interface CreditEntry {
  type: 'grant_monthly' | 'lapse' | 'consume' | 'reward' | 'adjust' | 'refund'
  /** What it was for, such as "chat" or "sandbox_job". */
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
  /** YYYY-MM. Gains of one month with the same label become one batch. */
  month?: string
  /** How the note of that batch counts them. */
  unit?: '天' | '次'
}

const WELCOME = 500
const MONTHLY = 100
/** So long a part that is used up is still listed: longer than any month, for the periodic grant stays to its end. */
const SPENT_SHOWN_MS = 32 * 24 * 3600_000

export function creditsOf(world: World, userId: string) {
  const batches = world.records.table<CreditBatch>('creditBatches')
  const entries = world.records.table<CreditEntry>('creditEntries')

  /** In the order in which they are spent: what lapses first, then what came first. */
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

  /** For the present month by the user's own calendar. That in which the account was made has the welcome. */
  function grantMonth(last: (CreditBatch & Stored) | undefined): void {
    const clock = userClock(world, userId)
    const month = clock.day().slice(0, 7)
    // Who flies west may be back in a month that has had its grant.
    if (month <= (last?.month ?? clock.day(accountsOf(world).find(userId)?.createdAt).slice(0, 7))) return
    const now = new Date().toISOString()
    // Who flies east is in the new month before the last grant lapses.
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
    /** For what is bought: without enough credits nothing happens. */
    spend(amount: number, scene: string): void {
      if (amount > sum()) throw new Refusal(402, `积分不足，需要 ${amount} 积分`, 'INSUFFICIENT_CREDITS')
      if (amount > 0) take(amount, scene)
    },
    /** For work that is done already: takes what is there, and says how much that was. */
    charge(amount: number, scene: string): number {
      const charged = Math.min(amount, sum())
      if (charged > 0) take(charged, scene)
      return charged
    },
  }
}
