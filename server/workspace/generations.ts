/** What the user asks for becomes a new version after some ten seconds, by the clock alone. */
import { badRequest } from '../answers.ts'
import type { Stored } from '../storage/RecordStore.ts'
import type { World } from '../World.ts'
import { redesign } from './redesign.ts'
import { versionsOf } from './versions.ts'

export interface Generation {
  requestId: string
  status: string
  executionStatus?: string
  progress?: number
  currentStep?: string
  error?: string
  prompt: string
  baseVersionId?: string
  versionId?: string
  mode?: string
  pageId?: string
}

export const generationsOf = (world: World) => world.records.table<Generation>('workspaceGenerations')

const isActive = ({ status }: Generation) => status === 'pending' || status === 'queued'

/** From which second on a request is in which state. */
const STAGES: [number, Partial<Generation>][] = [
  [0, { status: 'pending' }],
  [1, { status: 'queued' }],
  [2, { executionStatus: 'booting' }],
  [4, { executionStatus: 'running', progress: 12, currentStep: '正在读现在的页面' }],
  [6, { progress: 38, currentStep: '正在排字段和组件' }],
  [8, { progress: 76, currentStep: '正在检查每一页' }],
  [9, { executionStatus: 'done', progress: 100, currentStep: undefined }],
]
const READY_AFTER = 10

export function startGeneration(world: World, userId: string, asked: Omit<Generation, 'status'>) {
  const generations = generationsOf(world)
  const known = generations.all(userId).find(({ requestId }) => requestId === asked.requestId)
  if (known) return known
  if (generations.all(userId).some(isActive)) throw badRequest('上一个改造还没完成，等它结束再发')
  return generations.insert(userId, { ...asked, status: 'pending' })
}

export function cancelGeneration(world: World, generation: Generation & Stored) {
  if (isActive(generation)) generationsOf(world).update(generation, { status: 'canceled' })
}

export function advanceGenerations(world: World, now: number): void {
  for (const generation of generationsOf(world).everyone()) if (isActive(generation)) advance(world, generation, now)
}

function advance(world: World, generation: Generation & Stored, now: number): void {
  const generations = generationsOf(world)
  const seconds = (now - Date.parse(generation.createdAt)) / 1000
  if (seconds < READY_AFTER) {
    const reached = STAGES.filter(([from]) => from <= seconds).map(([, state]) => state)
    // A machine that is slow to start tries again.
    if (generation.prompt.includes('#boot-error') && seconds >= 3 && seconds < 4)
      reached.push({ executionStatus: 'boot-error' })
    const state = Object.assign({}, ...reached) as Partial<Generation>
    const hasChanged = Object.entries(state).some(([field, value]) => generation[field as keyof Generation] !== value)
    if (hasChanged) generations.update(generation, state)
    return
  }
  const { userId, baseVersionId, prompt, pageId, mode } = generation
  const base = baseVersionId ? versionsOf(world).find(userId, baseVersionId)?.spec : undefined
  try {
    const { spec, summary } = redesign(base, { prompt, pageId, mode })
    const version = versionsOf(world).insert(userId, { spec, summary, source: 'ai' })
    generations.update(generation, { status: 'ready', versionId: version.id, currentStep: undefined })
  } catch (failure) {
    const error = failure instanceof Error ? failure.message : '生成没有完成'
    generations.update(generation, { status: 'failed', error, currentStep: undefined })
  }
}
