import { userStore } from '@/core/session/userStore'
import { getDataOwner } from '../currentUser'

/**
 * When the records of a namespace were last changed here, for all tabs. Copies saved before have aged. To mark each copy
 * by itself would mean reading them all.
 */

const storeKey = (): string => `records-changed:${getDataOwner()}`

function read(): Partial<Record<string, number>> {
  try {
    return (JSON.parse(userStore.read(storeKey()) ?? '{}') as Partial<Record<string, number>> | null) ?? {}
  } catch {
    return {}
  }
}

export const noteChange = (namespace: string): void =>
  userStore.write(storeKey(), JSON.stringify({ ...read(), [namespace]: Date.now() }))

export function hasChangedSince(namespace: string, savedAt: number): boolean {
  const changedAt = read()[namespace]
  // A time to come is from a clock that was wrong since.
  return changedAt !== undefined && changedAt >= savedAt && changedAt <= Date.now()
}
