import { keyValueStore } from '@/core/storage/keyValueStore'

const KEY = 'lastLoginUsername'

/** The name from the last sign-in with a password. It is filled in the next time. */
export const readLastUsername = (): string => keyValueStore.read(KEY) ?? ''

export const keepLastUsername = (username: string): void => void keyValueStore.write(KEY, username.trim())
