/*
 * Plays the steps of a scenario on simulated tabs and compares what the app confirmed with what
 * devices and server hold. `perform` carries out a step and notes the outcome in `promised` and
 * `settings`, which `play` shares with it. While nothing is running, `checkView` compares the
 * tab's view with these notes after a step. At the end all faults are removed, the devices sync in
 * rounds, and `findFaults` checks the server and each device. Errors thrown by a step are ignored,
 * and faults are returned as texts.
 */
import type { SyncQueueItem } from '@/localdata/db'
import type { createTestServer } from '../../../server/testServer'
import { firstVersion, possibleAtEnd, possibleHere, promiseVersion, type Promised } from './promises'
import { kindOf, KINDS, TICKED, type Kind } from './recordKinds'
import type { Step } from './scenario'
import type { SimulatedTab } from './SimulatedTab'

type Server = ReturnType<typeof createTestServer>
type Shown = Record<string, unknown>

const SETTINGS = 'assistantSettings'

/** Plays a scenario, then ends all faults and syncs all devices. Returns descriptions of everything that is wrong. */
export async function play(steps: readonly Step[], tabs: readonly SimulatedTab[], server: Server, phone: string) {
  const { token, user } = await server.signIn(phone)
  // This also runs before the first step, because the tabs are reused and may still be offline,
  // full or faulty from an earlier scenario. `clockError` is left as it is.
  const heal = () => {
    for (const tab of tabs) {
      tab.clearFaults()
      tab.device.isFull = false
      tab.device.isOnline = true
      tab.notifyConnection()
    }
  }
  heal()
  // One tab of each device: the tabs of a device share their data.
  const devices = [...new Map(tabs.map((tab) => [tab.device, tab])).values()]
  for (const tab of tabs) {
    tab.device.storage.set('userId', user.id)
    await tab.run(async (app) => app.signIn(token))
  }
  // Removes what earlier scenarios have left on the devices.
  for (const tab of devices) await tab.run((app) => app.clearAllData())

  // The guest's number differs from the user's in its second digit: 13900000001 becomes
  // 14900000001.
  const guest = await server.signIn(`14${phone.slice(2)}`)
  const visit = { user: { id: user.id, token }, guest: { id: guest.user.id, token: guest.token } }
  const promised: Promised[] = []
  const settings = new Map<string, Promised['fields'][string]>()
  const running = new Set<Promise<unknown>>()
  // Devices that were full after one of their steps. Their views aren't checked again in this
  // scenario, even when there is space again.
  const hasBeenFull = new Set<unknown>()
  for (const [at, step] of steps.entries()) {
    const tab = tabs[step.tab]!
    // `leave` changes the user in all tabs of the device, so no other step may still be running.
    // The faults are set after this wait, so that those steps can't use them up.
    if (step.action === 'leave') await Promise.all(running)
    tab.failNext(...step.faults)
    const doing =
      step.action === 'leave'
        ? leave(tab, tabs, visit)
        : perform(step, at, tab, { tabs, promised, settings, userId: user.id })
    // A step may fail because of its faults, so its error is dropped here. A write that failed is
    // already noted as unconfirmed by then.
    const done: Promise<unknown> = doing.catch(() => undefined).finally(() => running.delete(done))
    running.add(done)
    if (!step.overlaps || step.action === 'leave') await done
    if (tab.device.isFull) hasBeenFull.add(tab.device)
    // A step that is still running may have stored only a part of its changes, so the view is
    // checked when all have ended.
    if (running.size || hasBeenFull.has(tab.device)) continue
    const faults = await checkView(step.kind, promised, tab, user.id)
    if (faults.length) return faults.map((fault) => `after step ${at}: ${fault}`)
  }
  // A late write could otherwise change the records during the final comparison.
  await Promise.all(running)

  heal()
  const isDone = async () => {
    const left = await Promise.all(devices.map((tab) => tab.run(({ db }) => db.syncQueue.count())))
    return !left.some(Boolean)
  }
  // Round 0 runs without asking `isDone`. Later rounds run only while a sync queue still has
  // items, and there are five rounds at most.
  for (let round = 0; round < 5 && !(round && (await isDone())); round += 1) {
    for (const tab of devices)
      await tab.run(async ({ engine, db, ...app }) => {
        // Items that the app has given up are queued again first, so that the following sync
        // includes them.
        await engine.requeueDeadItems()
        await engine.sync()
        await app.requeueDeadLetters()
        // `nextAt: 0` makes the entries due at once, so that the test doesn't wait for a retry
        // time.
        await db.outbox.toCollection().modify({ nextAt: 0, status: 'pending' })
        await app.drainOutbox()
      })
    // The pulls come after all devices have synced, so that a device can also get the changes that
    // a later one in the list has just sent.
    for (const tab of devices) await tab.run(({ engine }) => engine.pullFromServer(user.id))
  }
  const atEnd = await findFaults(promised, devices, server, user.id)
  // Without a stored record, each setting reads as null. `possibleAtEnd` then accepts null only if
  // no write of that setting was confirmed.
  const stored: Shown = server.records<Shown>(SETTINGS, user.id)[0] ?? {}
  for (const [name, versions] of settings) {
    const possible = possibleAtEnd(versions)
    if (!possible.includes((stored[name] as string | undefined) ?? null))
      atEnd.push(`${name} is ${String(stored[name])}, not ${possible.join()}`)
  }
  return atEnd
}

interface Known {
  tabs: readonly SimulatedTab[]
  promised: Promised[]
  settings: Map<string, Promised['fields'][string]>
  userId: string
}

async function perform(step: Step, at: number, tab: SimulatedTab, { tabs, promised, settings, userId }: Known) {
  const { action, kind, pick } = step
  const { device } = tab
  // 'connection' and 'fill' switch a state on or off. 'clock' lowers the clock error by up to 49
  // hours: `pick` 73 gives 73 % 50 = 23 hours.
  if (action === 'connection') {
    device.isOnline = !device.isOnline
    tab.notifyConnection()
  } else if (action === 'fill') device.isFull = !device.isFull
  else if (action === 'crash') await tab.crash()
  else if (action === 'clock') device.clockError -= (pick % 50) * 3_600_000
  else if (action === 'move') await move(step, at, tab, userId)
  else if (action === 'sync') await tab.run(({ engine }) => engine.sync())
  else if (action === 'pull') await tab.run(({ engine }) => engine.pullFromServer(userId))
  else if (action === 'create') await create(step, at, tab, promised, userId)
  else if (action === 'set') {
    const name = `choice${pick % 2}`
    const versions = settings.get(name) ?? firstVersion(null, device)
    settings.set(name, versions)
    const request = { entity: 'settings', action: 'update', idempotencyKey: name, payload: { [name]: String(at) } }
    // The write counts as confirmed as soon as `enqueueOfflineWrite` has answered. Whether
    // `drainOutbox` succeeds afterwards doesn't change that.
    await promiseVersion(versions, String(at), device, async () =>
      hasAnswered(await tab.run((app) => app.enqueueOfflineWrite(request))),
    )
    await tab.run((app) => app.drainOutbox())
  } else {
    const found = await choose(step, tab, promised, userId)
    if (!found) return
    const { record, row, id } = found
    // An edit chooses its field with `pick >> 4`, while the row depends on `pick` itself. For a
    // goal, `pick` 37 gives 37 >> 4 = 2, which is 'category'.
    const { fields, edit, remove } = kindOf(kind)
    if (action === 'delete') {
      // This is asked before the deletion, because it must describe the queue as it was until
      // then.
      const isKnown = await isCreationDone(record, tabs)
      // Set before `remove` starts: if the tab crashes or the call fails, the record may be there
      // or not, and both are accepted at the end.
      if (record.deletion === 'none') record.deletion = 'unconfirmed'
      // `remove` may return nothing even if it succeeds. `?? true` keeps that apart from the
      // `undefined` of a crash.
      const isConfirmed = hasAnswered(await tab.run(async (app) => (await remove(app, id)) ?? true))
      if (isConfirmed && (isKnown || record.device === device)) record.deletion = 'confirmed'
      // This device must not show the record again, even if the deletion isn't final for the other
      // devices.
      if (isConfirmed) record.deletedOn.add(device)
    } else {
      // A tag is identified by its name, so only its colour is changed.
      const name = kind === 'tag' ? 'color' : fields[(pick >> 4) % fields.length]!
      // The new text keeps the mark at its beginning, because `isOf` finds the record by it. Step
      // 7 changes record `[3]` to `[3] 改 7`.
      const value = name === TICKED ? String(valueOf(kind, row, TICKED) !== 'true') : `${record.mark} 改 ${at}`
      await promiseVersion(record.fields[name]!, value, device, async () =>
        hasAnswered(await tab.run((app) => edit(app, id, { [name]: value }))),
      )
    }
  }
}

/**
 * Changes the order of the todos, but only online. A device doesn't send an order that was changed offline, so the
 * devices would differ in the end.
 */
async function move({ pick }: Step, at: number, tab: SimulatedTab, userId: string): Promise<void> {
  if (!tab.device.isOnline) return
  // The faults of this step are dropped, so that they don't hit the reordering.
  tab.clearFaults()
  const todos = await tab.run((app) => kindOf('todo').list(app, userId))
  // `|| 1` avoids a remainder by zero. For an empty list the index is 0, the result is undefined,
  // and nothing is moved.
  const todo = todos?.[pick % (todos.length || 1)] as { id: string } | undefined
  if (todo) await tab.run((app) => app.TodosApi.reorder(null, [{ id: todo.id, order: at }]))
}

interface Account {
  id: string
  token: string
}

/**
 * If everything has been sent, the user signs out and in again. Otherwise the user's session expires, and a guest uses
 * the device before the user returns.
 */
async function leave(
  tab: SimulatedTab,
  tabs: readonly SimulatedTab[],
  { user, guest }: Record<'user' | 'guest', Account>,
) {
  const { device } = tab
  // The tabs of a device share `userId`, so all of them must sign in together. Otherwise one would
  // go on with the previous user's token.
  const enter = ({ id, token }: Account) => {
    device.storage.set('userId', id)
    return Promise.all(
      tabs.filter((each) => each.device === device).map((each) => each.run(async (app) => app.signIn(token))),
    )
  }
  // If the tab crashes here, this is `undefined`, which counts as not safe.
  const waiting = await tab.run(async ({ db }) => (await db.syncQueue.count()) + (await db.outbox.count()))
  const isSafe = waiting === 0 && device.isOnline && !device.isFull
  if (!isSafe) {
    await enter(guest)
    // The text has no mark, so it matches no promised record. If it appeared in the user's data on
    // one side only, the final comparison of device and server would find it.
    await tab.run(({ DiariesApi }) => DiariesApi.create({ content: '客人', date: '2024-05-01' })).catch(() => undefined)
    await tab.run(({ engine }) => engine.sync())
  }
  // In the unsafe case only the guest's data is deleted, because the user's unsent changes must
  // survive the visit.
  await tab.run((app) => app.clearUserData(isSafe ? user.id : guest.id))
  await enter(user)
  tab.clearFaults()
  tab.notifyConnection()
  // The user's data was just deleted from the device. Without this pull, `checkView` would report
  // the device's own records as not shown.
  if (isSafe) await tab.run(({ engine }) => engine.pullFromServer(user.id))
}

/**
 * Whether the server has confirmed the creation to the device that created the record. Until then, a record that
 * another device has deleted may come back, because the first device sends the creation again.
 */
async function isCreationDone(record: Promised, tabs: readonly SimulatedTab[]): Promise<boolean> {
  const home = tabs.find(({ device }) => device === record.device)!
  const isSame = ({ action, payload }: SyncQueueItem) => action === 'create' && isOf(record, payload)
  return !(await home.run(({ db }) => db.syncQueue.filter(isSame).count()))
}

/** False if the tab has crashed: `run` then returns `undefined`. */
const hasAnswered = (answer: unknown): boolean => answer !== undefined

async function create({ kind, pick }: Step, at: number, tab: SimulatedTab, promised: Promised[], userId: string) {
  // The step's index is unique in the scenario, so it identifies the record.
  const mark = `[${at}]`
  const { fields, create: make } = kindOf(kind)
  // Some todos and notes belong to a goal.
  const goals = pick % 2 ? [] : await tab.run((app) => app.goalRepository.getByUserId(userId))
  const text = `${mark} 新`
  // With an odd `pick` there is no goal. With `pick` 6 and four goals, the index is 6 % 4 = 2.
  const made = await tab.run((app) => make(app, text, goals?.[pick % (goals.length || 1)]?.id))
  // After a crash it is unknown whether the record exists, so nothing is promised. The final
  // comparison includes it if it does.
  if (!made) return
  const versions = fields.map((name, index) => [name, firstVersion(firstValue(name, index, text), tab.device)] as const)
  promised.push({
    kind,
    mark,
    device: tab.device,
    fields: Object.fromEntries(versions),
    deletion: 'none',
    deletedOn: new Set(),
  })
}

const firstValue = (name: string, index: number, text: string) =>
  index === 0 ? text : name === TICKED ? 'false' : null

/** Picks one of the records that this tab shows, whichever device created it. */
async function choose({ kind, pick }: Step, tab: SimulatedTab, promised: readonly Promised[], userId: string) {
  const rows = (await tab.run((app) => kindOf(kind).list(app, userId))) as Shown[]
  const row = rows[pick % (rows.length || 1)]
  // A row without a promise, such as one whose creation was cut off by a crash, gives `undefined`,
  // and the step then does nothing.
  const record = row && promised.find((each) => each.kind === kind && isOf(each, row))
  return record && { record, row, id: row.id as string }
}

/**
 * Turns a field into text, so that rows of a device and of the server can be compared. Missing and
 * empty values become null, a `Date` becomes its ISO string, and false becomes 'false'.
 */
function valueOf(kind: Kind, row: Shown, name: string): string | null {
  const value = kindOf(kind).read?.[name]?.(row) ?? row[name]
  if (value === null || value === undefined || value === '') return null
  if (value instanceof Date) return value.toISOString()
  return typeof value === 'string' ? value : JSON.stringify(value)
}

const isOf = ({ kind, mark }: Promised, row: Shown): boolean =>
  !!valueOf(kind, row, kindOf(kind).fields[0]!)?.startsWith(`${mark} `)

/**
 * Checks that the tab shows each record only once, no record that was deleted on this device, and no value that was
 * replaced on this device.
 */
async function checkView(kind: Kind, promised: readonly Promised[], tab: SimulatedTab, userId: string) {
  const rows = (await tab.run((app) => kindOf(kind).list(app, userId))) as Shown[]
  return promised
    .filter((record) => record.kind === kind)
    .flatMap((record) => {
      const found = rows.filter((row) => isOf(record, row))
      const isOwn = record.device === tab.device
      const { mark, deletion, deletedOn } = record
      if (found.length > 1) return [`${kind} ${mark} stands ${found.length} times`]
      if (deletedOn.has(tab.device) && found.length) return [`deleted ${kind} ${mark} is shown`]
      // Records of other devices may still be missing, because they arrive with a sync or pull.
      if (isOwn && deletion === 'none' && !found.length) return [`${kind} ${mark} is not shown`]
      // If this device has replaced null with A and another device has written B, then A and B are
      // possible here, but null isn't.
      return found.flatMap((row) => findWrongFields(record, row, (versions) => possibleHere(versions, tab.device)))
    })
}

const findWrongFields = ({ kind, mark, fields }: Promised, row: Shown, possibleOf: typeof possibleAtEnd): string[] =>
  Object.entries(fields).flatMap(([name, versions]) => {
    const possible = possibleOf(versions)
    const value = valueOf(kind, row, name)
    // A diary that two devices have changed contains the texts of both.
    const parts = kind === 'diary' && name === 'content' && value ? value.split('\n\n') : [value]
    // Each part must be a possible value, and none may occur twice. Two different texts joined by
    // an empty line pass, but the same text joined to itself fails.
    return parts.every((part) => possible.includes(part)) && new Set(parts).size === parts.length
      ? []
      : [`${kind} ${mark} has the ${name} "${value}", not "${possible.join('" or "')}"`]
  })

async function findFaults(
  promised: readonly Promised[],
  devices: readonly SimulatedTab[],
  server: Server,
  userId: string,
) {
  const faults: string[] = []
  for (const kind of KINDS) {
    const { table, compared, list } = kindOf(kind)
    const onServer = server.records<Shown>(table, userId).filter(({ deletedAt }) => !deletedAt)
    for (const record of promised.filter((each) => each.kind === kind)) {
      const found = onServer.filter((row) => isOf(record, row))
      const { mark, deletion } = record
      if (found.length > 1) faults.push(`${kind} ${mark} stands ${found.length} times at the server`)
      // While a deletion is 'unconfirmed', neither a remaining nor a missing record is a fault.
      if (deletion === 'confirmed' && found.length) faults.push(`deleted ${kind} ${mark} is back`)
      if (deletion === 'none' && !found.length) faults.push(`${kind} ${mark} is lost`)
      faults.push(...found.flatMap((row) => findWrongFields(record, row, possibleAtEnd)))
    }
    // Makes one line per row and sorts the lines, so that the order of the rows doesn't matter.
    // Rows without a promise are compared too.
    const describe = (rows: object[]) =>
      rows.map((row) => compared.map((name) => valueOf(kind, row as Shown, name)).join('|')).sort()
    const expected = describe(onServer).join('\n')
    for (const [index, tab] of devices.entries()) {
      const here = describe((await tab.run((app) => list(app, userId)))!).join('\n')
      if (here !== expected) faults.push(`${kind}: device ${index} has\n${here}\nthe server\n${expected}`)
    }
  }
  // A change that is still queued after the last round is a fault, even if the data is equal
  // everywhere.
  const left = await Promise.all(devices.map((tab) => tab.run(({ db }) => db.syncQueue.toArray())))
  left.forEach((items, index) =>
    items?.forEach(({ entityType, action, lastError, dead }) =>
      faults.push(`device ${index} still has ${entityType}:${action} (${dead ? 'given up' : 'waiting'}: ${lastError})`),
    ),
  )
  return faults
}
