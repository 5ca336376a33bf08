import type { createTestServer } from '../../../server/testServer'
import { SimulatedTab, type RequestFault } from './SimulatedTab'

export type Kind = 'diary' | 'goal' | 'todo' | 'note'

/** One thing that happens in a scenario. Everything that chance decides stands in it, so that it can be repeated. */
export interface Step {
  tab: number
  action: 'create' | 'edit' | 'delete' | 'sync' | 'pull' | 'link' | 'crash'
  kind: Kind
  /** Chooses among the records that there are. */
  pick: number
  faults: RequestFault[]
  /** The next step doesn't wait for this one. */
  overlaps: boolean
}

const KINDS: Kind[] = ['diary', 'goal', 'todo', 'note']
const FAULTS: RequestFault[] = ['lost', 'lost-answer', 'lost-answer', 'slow', 'slow', 'broken-server', 'expired-login']
const ACTIONS: [Step['action'], number][] = [
  ['create', 9],
  ['edit', 8],
  ['delete', 4],
  ['sync', 5],
  ['pull', 4],
  ['link', 5],
  ['crash', 1],
]

/** The same numbers for the same seed, on every machine. */
export function createChance(seed: number) {
  let state = seed + 0x6d2b79f5
  const next = (): number => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
  const below = (limit: number): number => Math.floor(next() * limit)
  return { next, below, one: <T>(items: readonly T[]): T => items[below(items.length)]! }
}

export function writeScenario(seed: number, length: number, tabs: number): Step[] {
  const chance = createChance(seed)
  const actions = ACTIONS.flatMap(([action, weight]) => Array.from({ length: weight }, () => action))
  return Array.from({ length }, () => ({
    tab: chance.below(tabs),
    action: chance.one(actions),
    kind: chance.one(KINDS),
    pick: chance.below(1_000),
    faults: chance.next() < 0.35 ? Array.from({ length: 1 + chance.below(2) }, () => chance.one(FAULTS)) : [],
    overlaps: chance.next() < 0.25,
  }))
}

/** One text that a record was given. Until its end, and when nobody confirmed it, it may or may not have won. */
interface Version {
  text: string
  startedAt: number
  endedAt: number
  isConfirmed: boolean
}

/** What the user was told of one record. */
interface Promised {
  kind: Kind
  /** Stands in every version of its text. */
  mark: string
  /** The tab that made it, and the id by which that tab knows it. */
  tab: number
  id: string
  versions: Version[]
  deletion: 'none' | 'unconfirmed' | 'confirmed'
}

/** The texts with which a record may end: none that a later, confirmed one has replaced. */
const possibleTexts = ({ versions }: Promised): string[] =>
  versions
    .filter((version) => !versions.some((later) => later.isConfirmed && later.startedAt > version.endedAt))
    .map(({ text }) => text)

type Server = ReturnType<typeof createTestServer>
interface Named {
  content?: string | null
  title?: string
}
const textOf = ({ content, title }: Named): string => content ?? title ?? ''

/** Plays a scenario to its end and lets the link return for good. Gives back what then is not as it has to be. */
export async function play(steps: readonly Step[], tabs: readonly SimulatedTab[], server: Server, phone: string) {
  const { token, user } = await server.signIn(phone)
  for (const tab of tabs) {
    tab.clearFaults()
    tab.device.isOnline = true
    tab.noticeLink()
    tab.device.storage.set('userId', user.id)
    await tab.run(async (app) => {
      app.signIn(token)
      await app.clearAllData()
    })
  }

  const promised: Promised[] = []
  const running: Promise<unknown>[] = []
  for (const [at, step] of steps.entries()) {
    const tab = tabs[step.tab]!
    tab.failNext(...step.faults)
    const done = perform(step, at, tab, promised).catch(() => undefined)
    running.push(done)
    if (!step.overlaps) await done
  }
  await Promise.all(running)

  for (const tab of tabs) {
    tab.clearFaults()
    tab.device.isOnline = true
    tab.noticeLink()
  }
  // The second round brings what the last device wrote to the first one.
  for (let round = 0; round < 3; round += 1)
    for (const tab of tabs)
      await tab.run(async ({ engine }) => {
        await engine.sync()
        await engine.pullFromServer(user.id)
      })
  return findFaults(promised, tabs, server, user.id)
}

let time = 0
const clock = (): number => (time += 1)

async function perform(step: Step, at: number, tab: SimulatedTab, promised: Promised[]): Promise<void> {
  const { action, kind } = step
  if (action === 'link') {
    tab.device.isOnline = !tab.device.isOnline
    tab.noticeLink()
  } else if (action === 'crash') await tab.crash()
  else if (action === 'sync') await tab.run(({ engine }) => engine.sync())
  else if (action === 'pull') await tab.run(({ engine }) => engine.pullFromServer(tab.device.storage.get('userId')!))
  else if (action === 'create') {
    const mark = `[${at}]`
    const text = `${mark} 新`
    const id = await create(tab, kind, text, goalFor(step, promised))
    if (id) {
      const versions = [{ text, startedAt: clock(), endedAt: clock(), isConfirmed: true }]
      promised.push({ kind, mark, tab: step.tab, id, versions, deletion: 'none' })
    }
  } else {
    const own = promised.filter((record) => record.tab === step.tab && record.deletion === 'none')
    const record = own[step.pick % (own.length || 1)]
    if (!record) return
    if (action === 'delete') {
      record.deletion = 'unconfirmed'
      if (await remove(tab, record)) record.deletion = 'confirmed'
    } else {
      const text = `${record.mark} 改 ${at}`
      const version: Version = { text, startedAt: clock(), endedAt: Infinity, isConfirmed: false }
      record.versions.push(version)
      try {
        version.isConfirmed = (await edit(tab, record, text)) !== undefined
      } finally {
        version.endedAt = clock()
      }
    }
  }
}

/** Some todos and notes belong to a goal that the same tab has made. */
function goalFor({ kind, tab, pick }: Step, promised: readonly Promised[]): string | undefined {
  if ((kind !== 'todo' && kind !== 'note') || pick % 2) return undefined
  const goals = promised.filter((record) => record.kind === 'goal' && record.tab === tab && record.deletion === 'none')
  return goals[pick % (goals.length || 1)]?.id
}

const DAY = '2024-05-01'

const create = (tab: SimulatedTab, kind: Kind, text: string, goalId?: string): Promise<string | undefined> =>
  tab.run(async (app) => {
    if (kind === 'diary') return (await app.DiariesApi.create({ content: text, date: `${DAY}T08:00:00.000Z` })).id
    if (kind === 'goal') return (await app.GoalsApi.create({ title: text, keyResults: [{ text: '第一步' }] })).id
    if (kind === 'todo') return (await app.TodosApi.create(goalId ?? null, { title: text, date: DAY })).id
    return (await app.MessageApi.createText({ content: text, source: 'daily_note', goalId })).id
  })

const edit = (tab: SimulatedTab, { kind, id }: Promised, text: string): Promise<unknown> =>
  tab.run(async (app) => {
    if (kind === 'diary') return app.DiariesApi.update(id, { content: text })
    if (kind === 'goal') return app.GoalsApi.update(id, { title: text })
    if (kind === 'todo') return app.TodosApi.update(null, id, { title: text })
    return app.MessageApi.updateContent(id, text)
  })

const remove = (tab: SimulatedTab, { kind, id }: Promised): Promise<boolean | undefined> =>
  tab.run(async (app) => {
    if (kind === 'diary') await app.DiariesApi.delete(id)
    else if (kind === 'goal') await app.GoalsApi.delete(id)
    else if (kind === 'todo') await app.TodosApi.delete(null, id)
    else await app.MessageApi.delete(id)
    return true
  })

const TABLES = { diary: 'diaries', goal: 'goals', todo: 'todos', note: 'messages' } as const

async function findFaults(
  promised: readonly Promised[],
  tabs: readonly SimulatedTab[],
  server: Server,
  userId: string,
): Promise<string[]> {
  const faults: string[] = []
  for (const kind of KINDS) {
    const onServer = server
      .records<Named & { deletedAt?: unknown }>(TABLES[kind], userId)
      .filter(({ deletedAt }) => !deletedAt)
      .map(textOf)
      .sort()
    for (const record of promised.filter((each) => each.kind === kind)) {
      const found = onServer.filter((text) => text.startsWith(record.mark))
      const { mark, deletion } = record
      const possible = possibleTexts(record)
      const isRight = found.length ? found.length === 1 && possible.includes(found[0]!) : deletion !== 'none'
      if (deletion === 'confirmed' && found.length) faults.push(`deleted ${kind} ${mark} is back: ${found.join()}`)
      else if (!isRight)
        faults.push(`${kind} ${mark} should read "${possible.join('" or "')}", the server has "${found.join()}"`)
    }
    for (const [index, tab] of tabs.entries()) {
      const here = await tab.run(async ({ db }) => {
        const tables = { diary: db.diaries, goal: db.goals, todo: db.todos, note: db.noteMessages }
        return ((await tables[kind].toArray()) as Named[]).map(textOf).sort()
      })
      if (here!.join('\n') !== onServer.join('\n'))
        faults.push(`${kind}: tab ${index} has [${here!.join()}], the server [${onServer.join()}]`)
    }
  }
  const left = await Promise.all(tabs.map((tab) => tab.run(({ db }) => db.syncQueue.toArray())))
  left.forEach((items, index) =>
    items?.forEach(({ entityType, action, lastError, dead }) =>
      faults.push(`tab ${index} still has ${entityType}:${action} (${dead ? 'given up' : 'waiting'}: ${lastError})`),
    ),
  )
  return faults
}
