/**
 * Runs the daily routines that are due. The server calls this once a second. Each routine runs once a day in the user's
 * time zone, even if the user travels or daylight saving time begins.
 *
 * If the server is killed during a routine, it runs that routine again after the restart. The second run has the same
 * `key` as the first one, and nothing is saved twice under one key. So the user gets no message twice.
 */
import { accountsOf, type Account } from '../accounts/accounts.ts'
import { assistantSettingsOf } from '../settings/assistantSettings.ts'
import { cacheUntilChanged } from '../storage/cacheUntilChanged.ts'
import { oneRecordPerUser } from '../storage/oneRecordPerUser.ts'
import { userClock, type UserClock } from '../userClock.ts'
import type { World } from '../World.ts'
import { dailyRoutinesOf, type DailyRoutine, type RoutineRun } from './dailyRoutines.ts'

interface Kept {
  hour: string | false
  /**
   * The date and time at which the user chose `hour`. If `hour` had already passed on that day, the routine begins on
   * the next day. Missing if the user has never changed the default time.
   */
  since?: string
  /** The day of the last run. */
  lastDay?: string
  /** The day of the last run that had something to do. */
  lastCame?: string
  /** The number of runs so far. It is part of the key of each run. */
  turns?: number
  /** Set by tests to run the routine at once. */
  isDueNow?: boolean
}

const bookOf = (world: World) => oneRecordPerUser<{ duties: Record<string, Kept> }>(world, 'duties', { duties: {} })

/**
 * The longest time for one call, because the server can't answer requests while routines run. The remaining users have
 * to wait for the next call.
 */
const MAX_MS_AT_ONCE = 100

export function runDailyRoutines(world: World, now: number): void {
  const begin = performance.now()
  for (const account of accountsOf(world).all()) {
    if (!account.closedAt) runRoutinesOf(world, account, now)
    if (performance.now() - begin > MAX_MS_AT_ONCE) return
  }
}

/** The routines of a user, cached until the user's records change, because all accounts are checked every second. */
const planOf = cacheUntilChanged((world, userId) => {
  const settings = assistantSettingsOf(world).read(userId)
  const clock = userClock(world, userId)
  const { duties: book } = bookOf(world).read(userId)
  const plan = dailyRoutinesOf(world, userId, settings).map((routine) => {
    const changedAt =
      [routine.changedAt ?? '', assistantSettingsOf(world).changedAt(userId) ?? ''].sort()[1] || undefined
    return { routine, kept: updateHour(routine, book[routine.name], clock, changedAt) }
  })
  // If a goal was deleted, `book` still contains its reminder, and has to be saved without it. Otherwise, the user
  // could get the reminder at the moment when they restore the goal.
  const isSame = Object.keys(book).length === plan.length
  return { settings, clock, plan, isSaved: isSame && plan.every(({ routine, kept }) => book[routine.name] === kept) }
})

function runRoutinesOf(world: World, { id: userId, createdAt }: Account, now: number): void {
  const { settings, clock, plan, isSaved } = planOf(world, userId)
  const [day, time] = [clock.day(now), clock.time(now)]
  const due = plan.filter(({ routine, kept }) => isDue(routine, kept, day, time, () => clock.day(createdAt)))
  if (isSaved && !due.length) return
  const duties = Object.fromEntries(plan.map(({ routine, kept }) => [routine.name, kept]))
  for (const { routine, kept } of due) {
    const { turns = 0, isDueNow: _, ...rest } = kept
    const came = attempt(routine, {
      world,
      userId,
      settings,
      clock,
      day,
      now,
      key: `${routine.name}_${day}_${turns + 1}`,
    })
    duties[routine.name] = { ...rest, turns: turns + 1, lastDay: day, ...(came && { lastCame: day }) }
  }
  bookOf(world).change(userId, { duties })
}

/**
 * Updates the entry of a routine if its time has changed. If the new time has already passed on that day, the routine
 * runs at this time from the next day on.
 */
function updateHour({ hour, usual }: DailyRoutine, kept: Kept | undefined, clock: UserClock, changedAt?: string): Kept {
  if (kept?.hour === hour) return kept
  if (!kept && hour === usual) return { hour }
  // If the routine had nothing to do today, it may run again at the new time.
  return { ...kept, hour, since: `${clock.day(changedAt)} ${clock.time(changedAt)}`, lastDay: kept?.lastCame }
}

function isDue(routine: DailyRoutine, kept: Kept, day: string, time: string, firstDay: () => string): boolean {
  const { hour, since, lastDay = '', isDueNow } = kept
  if (!hour || isDueNow) return !!hour
  if (time < hour || time >= routine.until || day <= lastDay || routine.isItsDay?.(day) === false) return false
  // Routines at their default time begin on the second day, so that a new user doesn't get everything at once.
  return since ? `${day} ${hour}` > since : day > firstDay()
}

/** A failed routine isn't tried again every second, and doesn't stop the other routines. */
function attempt(routine: DailyRoutine, run: RoutineRun): boolean {
  try {
    return routine.perform(run)
  } catch (error) {
    console.error(routine.name, error)
    return false
  }
}

/**
 * For tests: the routine runs at the next call, whatever the time is. Returns false if there is no such routine, or if
 * it is switched off.
 */
export function makeDue(world: World, userId: string, name: string): boolean {
  const { duties } = bookOf(world).read(userId)
  const asked = Object.entries(duties).filter(([each, { hour }]) => hour && each.split(':')[0] === name)
  const changes = Object.fromEntries(asked.map(([each, kept]) => [each, { ...kept, isDueNow: true }]))
  bookOf(world).change(userId, { duties: { ...duties, ...changes } })
  return asked.length > 0
}
