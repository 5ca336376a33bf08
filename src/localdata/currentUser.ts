import { keyValueStore } from '@/core/storage/keyValueStore'

/** The id of the signed-in user. Don't keep the result: the session may end while a request is running. */
export const getCurrentUserId = (): string | null => keyValueStore.read('userId') || null

/** The owner of the data cached on this device. Without an account there is cached data too. */
export const getDataOwner = (): string => getCurrentUserId() ?? 'anonymous'
