import { keyValueStore } from '@/core/storage/keyValueStore'

const KEY = 'lastLoginUsername'

/** Who signs in by password finds their name in the field the next time. */
export const readLastUsername = (): string => keyValueStore.read(KEY) ?? ''

export const keepLastUsername = (username: string): void => void keyValueStore.write(KEY, username.trim())
