/**
 * One look at the clock for all that has an hour. Each has one turn a day of the user's own calendar, also for whoever
 * flies, sets another hour, or lives through a change of the clocks: hours are compared as that clock shows them.
 *
 * What a turn makes stands first, under a key that follows from its day and the count of turns, and is made once under
 * it. That the turn is over is kept last. So a server that is killed in between neither loses nor repeats anything.
 */
import { accountsOf, type Account } from '../accounts/accounts.ts'
import { assistantSettingsOf } from '../settings/assistantSettings.ts'
import { ownRecord } from '../storage/ownRecord.ts'
import { untilChanged } from '../storage/untilChanged.ts'
import { userClock, type UserClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { dutiesOf, type Duty, type Turn } from './duties.ts'

interface Kept {
  hour: string | false
  /** Day and time by the user's clock: the hour counts after it. An hour that nobody has set has none. */
  since?: string
  /** The day of the last turn, and of the last one that brought something. */
  lastDay?: string
  lastCame?: string
  turns?: number
  /** By the test switch. */
  isDueNow?: boolean
}

const bookOf = (world: World) => ownRecord<{ duties: Record<string, Kept> }>(world, 'duties', { duties: {} })

/** Where many have the same hour, the others follow at the next look: meanwhile the server answers nobody. */
const MOST_MS = 100

export function keepDuties(world: World, now: number): void {
  const begin = performance.now()
  for (const account of accountsOf(world).all()) {
    if (!account.closedAt) keepDutiesOf(world, account, now)
    if (performance.now() - begin > MOST_MS) return
  }
}

/** All accounts are looked at each second. */
const planOf = untilChanged((world, userId) => {
  const settings = assistantSettingsOf(world).read(userId)
  const clock = userClock(world, userId)
  const { duties: book } = bookOf(world).read(userId)
  const plan = dutiesOf(world, userId, settings).map((duty) => {
    const changedAt = [duty.changedAt ?? '', assistantSettingsOf(world).changedAt(userId) ?? ''].sort()[1] || undefined
    return { duty, kept: followHour(duty, book[duty.name], clock, changedAt) }
  })
  // What a goal had is forgotten with it: restored, it is as one whose hour was set just then.
  const isSame = Object.keys(book).length === plan.length
  return { settings, clock, plan, isNoted: isSame && plan.every(({ duty, kept }) => book[duty.name] === kept) }
})

function keepDutiesOf(world: World, { id: userId, createdAt }: Account, now: number): void {
  const { settings, clock, plan, isNoted } = planOf(world, userId)
  const [day, time] = [clock.day(now), clock.time(now)]
  const due = plan.filter(({ duty, kept }) => isDue(duty, kept, day, time, () => clock.day(createdAt)))
  if (isNoted && !due.length) return
  const duties = Object.fromEntries(plan.map(({ duty, kept }) => [duty.name, kept]))
  for (const { duty, kept } of due) {
    const { turns = 0, isDueNow: _, ...rest } = kept
    const came = attempt(duty, { world, userId, settings, clock, day, now, key: `${duty.name}_${day}_${turns + 1}` })
    duties[duty.name] = { ...rest, turns: turns + 1, lastDay: day, ...(came && { lastCame: day }) }
  }
  bookOf(world).change(userId, { duties })
}

/** An hour that was set counts for moments after that. */
function followHour({ hour, usual }: Duty, kept: Kept | undefined, clock: UserClock, changedAt?: string): Kept {
  if (kept?.hour === hour) return kept
  if (!kept && hour === usual) return { hour }
  // Where nothing came today, the new hour may still bring it.
  return { ...kept, hour, since: `${clock.day(changedAt)} ${clock.time(changedAt)}`, lastDay: kept?.lastCame }
}

function isDue(duty: Duty, kept: Kept, day: string, time: string, firstDay: () => string): boolean {
  const { hour, since, lastDay = '', isDueNow } = kept
  if (!hour || isDueNow) return !!hour
  if (time < hour || time >= duty.until || day <= lastDay || duty.isItsDay?.(day) === false) return false
  // A new user is not met by all of it at once.
  return since ? `${day} ${hour}` > since : day > firstDay()
}

/** What fails is not tried again each second, and stops nothing else. */
function attempt(duty: Duty, turn: Turn): boolean {
  try {
    return duty.keep(turn)
  } catch (error) {
    console.error(duty.name, error)
    return false
  }
}

/** The next look at the clock does it, whatever the hour. False for what no duty is called, or is switched off. */
export function makeDue(world: World, userId: string, name: string): boolean {
  const { duties } = bookOf(world).read(userId)
  const asked = Object.entries(duties).filter(([each, { hour }]) => hour && each.split(':')[0] === name)
  const changes = Object.fromEntries(asked.map(([each, kept]) => [each, { ...kept, isDueNow: true }]))
  bookOf(world).change(userId, { duties: { ...duties, ...changes } })
  return asked.length > 0
}
