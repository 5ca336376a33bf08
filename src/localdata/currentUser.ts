import { keyValueStore } from '@/core/storage/keyValueStore'

/** The id of the signed-in user. Don't keep the result: the session may end while a request is running. */
export const getCurrentUserId = (): string | null => keyValueStore.read('userId') || null

/**
 * The user whose data is cached on this device. Data that is cached while nobody is signed in belongs to "anonymous".
 */
export const getDataOwner = (): string => getCurrentUserId() ?? 'anonymous'
