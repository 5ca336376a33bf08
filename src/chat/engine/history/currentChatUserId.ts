import { getCurrentUserId } from '@/localdata/currentUser'

/** Whose conversations this device shows at the moment; empty without a session. */
export const currentChatUserId = (): string => getCurrentUserId() ?? ''
