import { keyValueStore } from '@/core/storage/keyValueStore'

/** Whose records this device works on at the moment. Read it anew each time: sessions end while calls run. */
export const getCurrentUserId = (): string | null => keyValueStore.read('userId') || null

/** Whose copies this device keeps: without an account it has some too. */
export const getDataOwner = (): string => getCurrentUserId() ?? 'anonymous'
