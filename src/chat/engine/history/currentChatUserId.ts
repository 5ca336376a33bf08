import { getCurrentUserId } from '@/localdata/currentUser'

/** Returns the id of the signed-in user, or an empty string. */
export const currentChatUserId = (): string => getCurrentUserId() ?? ''
