import { networkService } from '../link/networkService'
import { isLocalId } from '../storage/localIds'
import { ApiError } from './ApiError'
import { shouldUseLocalFallback } from './classifyError'

/** Results that were read from this device because the server couldn't be reached, each with the request's error. */
const localResults = new WeakMap<object, unknown>()

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null

/**
 * Whether a result was read from this device. It may be outdated or incomplete, so it must not be cached as a response
 * of the server.
 */
export const isFromDevice = (answer: unknown): boolean => isObject(answer) && localResults.has(answer)

/** Why a result was read from this device: the error of the request that has failed. */
export const fallbackCause = (answer: unknown): unknown => (isObject(answer) ? localResults.get(answer) : undefined)

/** Responses to which this device's unsent changes could not be added, because the local database was too slow. */
const incomplete = new WeakSet<object>()

/** Whether a response lacks this device's unsent changes. A cached copy that has them is then better. */
export const isIncomplete = (answer: unknown): boolean => isObject(answer) && incomplete.has(answer)

export function markIncomplete<T extends object>(answer: T): T {
  incomplete.add(answer)
  return answer
}

/** Call this when `answer` was made from `source`, so that `isFromDevice` and `isIncomplete` are the same for both. */
export function copyResultFlags<T extends object>(source: unknown, answer: T): T {
  if (isFromDevice(source)) localResults.set(answer, fallbackCause(source))
  if (isIncomplete(source)) incomplete.add(answer)
  return answer
}

/** Asks the server. If it can't be reached or has a fault, returns the local copy, for which `isFromDevice` is true. */
export async function withLocalFallback<T>(
  remote: () => Promise<T>,
  local: () => Promise<T | null | undefined>,
): Promise<T> {
  try {
    if (!networkService.getStatus()) throw new ApiError('网络不可用，且无本地缓存', 0, 'Offline')
    return await remote()
  } catch (failure) {
    const copy = shouldUseLocalFallback(failure) ? await local() : undefined
    if (copy === null || copy === undefined) throw failure
    if (isObject(copy)) localResults.set(copy, failure)
    return copy
  }
}

interface WriteOptions<R, L> {
  localWrite: () => Promise<L>
  onServerSuccess?: (result: R) => Promise<void> | void
}

/**
 * Writes to the server. If it can't be reached or has a fault, writes to the local database, from which the change is
 * sent later.
 */
export async function writeWithLocalFallback<R, L = R>(
  remote: () => Promise<R>,
  { localWrite, onServerSuccess }: WriteOptions<R, L>,
): Promise<R | L> {
  if (!networkService.getStatus()) return localWrite()
  try {
    const result = await remote()
    await onServerSuccess?.(result)
    return result
  } catch (failure) {
    if (shouldUseLocalFallback(failure)) return localWrite()
    throw failure
  }
}

/** The server's id of a record, or the local record if it was never sent. */
export type EntityRef<T> = { source: 'server'; id: string } | { source: 'local'; entity: T }

export async function resolveEntityRef<T extends { serverId?: string | null }>(
  repository: { getById(id: string): Promise<T | null | undefined> },
  id: string,
): Promise<EntityRef<T>> {
  const entity = isLocalId(id) ? await repository.getById(id) : undefined
  if (!entity) return { source: 'server', id }
  return entity.serverId ? { source: 'server', id: entity.serverId } : { source: 'local', entity }
}
