import type { GroupRoom } from '../room/GroupRoom'

/**
 * The group rooms that are open in this window, by group id. Messages and errors from other parts of the app are
 * shown there at once.
 */
export const openRooms = new Map<string, GroupRoom>()
