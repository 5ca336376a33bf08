/** The permissions of a task: the user's records that it may read, and the internet. */
import { oneRecordPerUser } from '../storage/oneRecordPerUser.ts'
import type { World } from '../World.ts'

const SCOPES = ['notes', 'diaries', 'goals', 'todos', 'finance', 'health', 'files', 'graph', 'workspace'] as const
export type Scope = (typeof SCOPES)[number]

export interface JobPermissions {
  egressMode: 'open' | 'none'
  egressLimitBytes: number
  privacy: Record<Scope, boolean>
}

const MB = 1024 * 1024
const [MIN_LIMIT, DEFAULT_LIMIT, MAX_LIMIT] = [50 * MB, 200 * MB, 2048 * MB]

/** Checks permissions sent by the app. Missing or invalid fields are taken from `otherwise`, or from the defaults. */
export function readPermissions(sent: unknown, otherwise?: JobPermissions): JobPermissions {
  const given = (sent ?? {}) as Partial<JobPermissions>
  const limit = Math.floor(Number(given.egressLimitBytes))
  const mayRead = (scope: Scope) => {
    const value = (given.privacy as Partial<Record<Scope, unknown>> | undefined)?.[scope]
    return typeof value === 'boolean' ? value : (otherwise?.privacy[scope] ?? true)
  }
  return {
    egressMode: (given.egressMode ?? otherwise?.egressMode) === 'none' ? 'none' : 'open',
    egressLimitBytes:
      limit > 0 ? Math.min(Math.max(limit, MIN_LIMIT), MAX_LIMIT) : (otherwise?.egressLimitBytes ?? DEFAULT_LIMIT),
    privacy: Object.fromEntries(SCOPES.map((scope) => [scope, mayRead(scope)])) as Record<Scope, boolean>,
  }
}

/** The user's defaults for every new task. */
export const permissionsOf = (world: World, userId: string): JobPermissions =>
  readPermissions(
    oneRecordPerUser<{ remoteJobPermissions?: unknown }>(world, 'assistantSettings', {}).read(userId)
      .remoteJobPermissions,
  )
