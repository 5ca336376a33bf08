import { keyValueStore } from '@/core/storage/keyValueStore'

const KEY = 'pending_invite_code'

/** The invitation that brought a visitor here; it waits until they have an account. */
export const getPendingInviteCode = (): string | null => keyValueStore.read(KEY)

export const setPendingInviteCode = (code: string): void => keyValueStore.write(KEY, code.trim().toUpperCase())

export const clearPendingInviteCode = (): void => keyValueStore.remove(KEY)
