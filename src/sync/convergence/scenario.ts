import { KINDS, type Kind } from './recordKinds'
import type { RequestFault } from './SimulatedTab'

/** One step of a scenario. It contains all random choices, so that the scenario can be repeated. */
export interface Step {
  tab: number
  action:
    | 'create'
    | 'edit'
    | 'delete'
    | 'set'
    | 'move'
    | 'sync'
    | 'pull'
    | 'connection'
    | 'fill'
    | 'crash'
    | 'clock'
    | 'leave'
  kind: Kind
  /** A random number that selects one of the existing records. */
  pick: number
  faults: RequestFault[]
  /** The next step doesn't wait for this one. */
  overlaps: boolean
}

const FAULTS: RequestFault[] = [
  'lost',
  'lost-answer',
  'lost-answer',
  'slow',
  'slow',
  'broken-server',
  'busy-server',
  'conflict',
  'expired-login',
]
const ACTIONS: [Step['action'], number][] = [
  ['create', 4],
  ['edit', 14],
  ['delete', 4],
  ['set', 2],
  ['move', 1],
  ['sync', 5],
  ['pull', 5],
  ['connection', 5],
  ['fill', 1],
  ['crash', 1],
  ['clock', 1],
  ['leave', 1],
]

/** A random number generator that gives the same numbers for the same seed, on every machine. */
function createChance(seed: number) {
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

/**
 * Creates random steps for a seed. At the beginning, all devices get the same two records, and all steps use only
 * records of these kinds. So the devices often change the same record.
 */
export function writeScenario(seed: number, length: number, tabs: number): Step[] {
  const chance = createChance(seed)
  const actions = ACTIONS.flatMap(([action, weight]) => Array.from({ length: weight }, () => action))
  const kinds = [chance.one(KINDS), chance.one(KINDS)]
  const quiet = { pick: 0, faults: [], overlaps: false }
  const known: Step[] = [
    ...kinds.map((kind): Step => ({ ...quiet, tab: 0, action: 'create', kind })),
    { ...quiet, tab: 0, action: 'sync', kind: kinds[0]! },
    ...Array.from({ length: tabs - 1 }, (_, at): Step => ({ ...quiet, tab: at + 1, action: 'pull', kind: kinds[0]! })),
  ]
  const random = Array.from({ length }, () => ({
    tab: chance.below(tabs),
    action: chance.one(actions),
    kind: chance.one(kinds),
    pick: chance.below(1_000),
    faults: chance.next() < 0.35 ? Array.from({ length: 1 + chance.below(2) }, () => chance.one(FAULTS)) : [],
    overlaps: chance.next() < 0.25,
  }))
  // Sometimes the response to an edit is lost, and the same record is edited again at once.
  const changedAgain = (step: Step): Step[] =>
    step.action === 'edit' && chance.next() < 0.15
      ? [{ ...step, faults: ['lost-answer'], overlaps: false }, step]
      : [step]
  return [...known, ...random.flatMap(changedAgain)]
}
