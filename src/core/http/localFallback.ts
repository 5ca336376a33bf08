import { networkService } from '../link/networkService'
import { isLocalId } from '../storage/localIds'
import { ApiError } from './ApiError'
import { shouldUseLocalFallback } from './classifyError'

/** The server's word first; the local copy when the server cannot be heard. */
export async function withLocalFallback<T>(
  remote: () => Promise<T>,
  local: () => Promise<T | null | undefined>,
): Promise<T> {
  if (!networkService.getStatus()) {
    const copy = await local()
    if (copy === null || copy === undefined) throw new ApiError('网络不可用，且无本地缓存', 0, 'Offline')
    return copy
  }
  try {
    return await remote()
  } catch (failure) {
    const copy = shouldUseLocalFallback(failure) ? await local() : undefined
    if (copy === null || copy === undefined) throw failure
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
