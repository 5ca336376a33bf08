import type { GroupRoom } from '../room/GroupRoom'

/**
 * The open rooms of this window, by group. A message sent from outside a room, such as a waiting recording, appears in
 * it at once.
 */
export const openRooms = new Map<string, GroupRoom>()
