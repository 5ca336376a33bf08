import { keyValueStore } from '@/core/storage/keyValueStore'

/** Whose records this device works on at the moment. Read it anew each time: sessions end while calls run. */
export const getCurrentUserId = (): string | null => keyValueStore.read('userId') || null

/** The same for what is kept without an account too. */
export const getDataOwner = (): string => getCurrentUserId() ?? 'anonymous'
