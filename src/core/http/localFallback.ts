import { networkService } from '../link/networkService'
import { isLocalId } from '../storage/localIds'
import { ApiError } from './ApiError'
import { shouldUseLocalFallback } from './classifyError'

/** The answers that this device gave in the server's place, with the reason. */
const givenHere = new WeakMap<object, unknown>()

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null

/** Copies may be older than the server's records, and know less of them: they must not be kept as its answer. */
export const isFromDevice = (answer: unknown): boolean => isObject(answer) && givenHere.has(answer)

/** Why the server did not answer by itself. */
export const failureBehind = (answer: unknown): unknown => (isObject(answer) ? givenHere.get(answer) : undefined)

/** Answers of the server that lack what still waits on this device: its database did not say it in time. */
const incomplete = new WeakSet<object>()

/** A copy that has it is worth more. */
export const isIncomplete = (answer: unknown): boolean => isObject(answer) && incomplete.has(answer)

export function asIncomplete<T extends object>(answer: T): T {
  incomplete.add(answer)
  return answer
}

/** For an answer that was made of another: it comes from where that one came. */
export function madeOf<T extends object>(source: unknown, answer: T): T {
  if (isFromDevice(source)) givenHere.set(answer, failureBehind(source))
  if (isIncomplete(source)) incomplete.add(answer)
  return answer
}

/** The server's word first; the local copy, known as such, when the server cannot be heard. */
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
    if (isObject(copy)) givenHere.set(copy, failure)
    return copy
  }
}

interface WriteRoads<R, L> {
  localWrite: () => Promise<L>
  onServerSuccess?: (result: R) => Promise<void> | void
}

/** Writes to the server, or into the local store, from where it is sent later. */
export async function writeWithLocalFallback<R, L = R>(
  remote: () => Promise<R>,
  { localWrite, onServerSuccess }: WriteRoads<R, L>,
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

/** A record's id at the server, or the local record that the server has never seen. */
export type EntityRef<T> = { source: 'server'; id: string } | { source: 'local'; entity: T }

export async function resolveEntityRef<T extends { serverId?: string | null }>(
  repository: { getById(id: string): Promise<T | null | undefined> },
  id: string,
): Promise<EntityRef<T>> {
  const entity = isLocalId(id) ? await repository.getById(id) : undefined
  if (!entity) return { source: 'server', id }
  return entity.serverId ? { source: 'server', id: entity.serverId } : { source: 'local', entity }
}
