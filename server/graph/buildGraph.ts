/**
 * The star graph of a user, whose stars are the names that the records mention. It is computed from the records, so it
 * always agrees with them.
 */
import { createHash } from 'node:crypto'
import { cacheUntilChanged } from '../storage/cacheUntilChanged.ts'
import type { World } from '../World.ts'
import { readRecords, type ReadRecord } from './readRecords.ts'
import { sampleGraph } from './sampleStars.ts'

export interface Star {
  id: string
  name: string
  /** All names that the records use for the star. */
  names?: Set<string>
  type: string
  content?: string
  level: number
  importance: number
  mentionCount: number
  firstMentioned: string
  lastMentioned: string
  growth: number
  maxGrowth: number
}
export interface Relation {
  id: string
  source: string
  target: string
  relationType: string
  strength: number
  createdAt: string
}
export interface Graph {
  stars: Star[]
  relations: Relation[]
  /** The records that mention a star, newest first. */
  records: Map<string, ReadRecord[]>
}

/** What the user has changed about a star. It is stored, while the star itself is computed from the records. */
interface StarEdit {
  starId: string
  name?: string
  /** Names that the user has given to the star, now or earlier. The records that use them belong to it, too. */
  givenNames?: string[]
  content?: string
  isDeleted?: boolean
}
const editsOf = (world: World) => world.records.table<StarEdit>('starEdits')

export function editStar(
  world: World,
  userId: string,
  starId: string,
  changes: Pick<StarEdit, 'name' | 'content' | 'isDeleted'>,
): void {
  const table = editsOf(world)
  const known = table.all(userId).find((edit) => edit.starId === starId)
  const { name } = changes
  // If records already use the new name, they have a star of their own, which may be somebody else of that name.
  const isFree = !!name && !readRecords(world, userId).some(({ names }) => names.some((each) => each.name === name))
  const edit = { ...changes, ...(isFree && { givenNames: [...(known?.givenNames ?? []), name] }) }
  if (known) table.update(known, edit)
  else table.insert(userId, { starId, ...edit })
}

const MENTIONS_A_LEVEL = 3
const MAX_LEVELS = 9
/**
 * A name has only one star, even if the records use it for several types. The star gets the type that comes first in
 * this list.
 */
const TYPES = ['goal', 'habit', 'person', 'place', 'interest']

const idOf = (...names: string[]): string => createHash('sha256').update(names.join('\n')).digest('hex').slice(0, 16)

/** Cached until a record of the user changes, because every star that is opened needs the graph. */
export const graphOf = cacheUntilChanged(buildGraph)

function buildGraph(world: World, userId: string): Graph {
  const records = new Map<string, ReadRecord[]>()
  const named = new Map<string, { name: string; type: string; names: Set<string> }>()
  const relations = new Map<string, Relation>()
  const edits = editsOf(world).all(userId)
  const starWithName = new Map(
    edits.flatMap(({ starId, givenNames = [] }) => givenNames.map((name) => [name, starId] as const)),
  )
  for (const record of readRecords(world, userId)) {
    const ids = new Set<string>()
    for (const { name, type } of record.names) {
      const id = starWithName.get(name) ?? idOf(name)
      const star = named.get(id) ?? { name, type, names: new Set() }
      if (TYPES.indexOf(type) < TYPES.indexOf(star.type)) Object.assign(star, { name, type })
      star.names.add(name)
      named.set(id, star)
      ids.add(id)
    }
    const list = [...ids].sort()
    for (const id of list) records.set(id, [record, ...(records.get(id) ?? [])])
    for (const [at, one] of list.entries())
      for (const other of list.slice(at + 1)) {
        const id = idOf(one, other)
        const strength = (relations.get(id)?.strength ?? 0.2) + 0.2
        const createdAt = relations.get(id)?.createdAt ?? record.observedAt
        relations.set(id, { id, source: one, target: other, relationType: '', strength, createdAt })
      }
  }

  const stars = [...named].map(([id, star]): Star => {
    const mentions = records.get(id)!
    const mentionCount = mentions.length
    return {
      id,
      ...star,
      level: Math.min(MAX_LEVELS, Math.floor(mentionCount / MENTIONS_A_LEVEL)),
      importance: mentionCount / (mentionCount + 6),
      mentionCount,
      firstMentioned: mentions.at(-1)!.observedAt,
      lastMentioned: mentions[0]!.observedAt,
      growth: mentionCount % MENTIONS_A_LEVEL,
      maxGrowth: MENTIONS_A_LEVEL,
    }
  })
  const samples = sampleGraph(world, userId)
  const own = [...relations.values()].map((relation) => pointRelation(relation, named))
  return withEdits({ stars: [...stars, ...samples.stars], relations: [...own, ...samples.relations], records }, edits)
}

/**
 * Two stars are related when the same record mentions both. If only one of them is a place, the other one "happened at"
 * this place. The records say nothing more about the relation.
 */
function pointRelation(relation: Relation, named: ReadonlyMap<string, { type: string }>): Relation {
  const isPlace = (id: string) => named.get(id)!.type === 'place'
  const { source, target } = relation
  const strength = Math.min(1, relation.strength)
  if (isPlace(source) === isPlace(target)) return { ...relation, relationType: 'happened_with', strength }
  const [what, where] = isPlace(target) ? [source, target] : [target, source]
  return { ...relation, source: what, target: where, relationType: 'happened_at', strength }
}

function withEdits({ stars, relations, records }: Graph, edits: readonly StarEdit[]): Graph {
  const editOf = new Map(edits.map((edit) => [edit.starId, edit]))
  const left = stars.flatMap((star) => {
    const { name = star.name, content = star.content, isDeleted } = editOf.get(star.id) ?? {}
    return isDeleted ? [] : [{ ...star, name, content }]
  })
  const ids = new Set(left.map(({ id }) => id))
  return {
    stars: left,
    relations: relations.filter(({ source, target }) => ids.has(source) && ids.has(target)),
    records,
  }
}

/** The star `id`, all stars within `depth` steps of it, and the relations between them. */
export function neighbourhood({ stars, relations }: Graph, id: string, depth: number) {
  const near = new Set([id])
  for (let step = 0; step < depth; step++)
    for (const { source, target } of relations.filter((each) => near.has(each.source) !== near.has(each.target)))
      near.add(source).add(target)
  return {
    stars: stars.filter((star) => near.has(star.id)),
    relations: relations.filter(({ source, target }) => near.has(source) && near.has(target)),
  }
}

/** The stars on the shortest path between two stars, both included. Empty when there is no path. */
export function findPath({ relations }: Graph, from: string, to: string): string[] {
  const neighbours = new Map<string, string[]>()
  const add = (one: string, other: string) => neighbours.set(one, [...(neighbours.get(one) ?? []), other])
  for (const { source, target } of relations) {
    add(source, target)
    add(target, source)
  }
  const cameFrom = new Map<string, string | undefined>([[from, undefined]])
  for (const id of cameFrom.keys()) {
    if (id === to) break
    for (const next of neighbours.get(id) ?? []) if (!cameFrom.has(next)) cameFrom.set(next, id)
  }
  const path: string[] = []
  for (let id: string | undefined = cameFrom.has(to) ? to : undefined; id; id = cameFrom.get(id)) path.unshift(id)
  return path
}
