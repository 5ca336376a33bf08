import { getCurrentUserId } from '@/localdata/currentUser'

/** Whose conversations this device shows at the moment; empty while nobody is signed in. */
export const currentChatUserId = (): string => getCurrentUserId() ?? ''
