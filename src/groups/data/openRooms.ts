import type { GroupRoom } from '../room/GroupRoom'

/** By group. What is sent into a group from elsewhere stands at once in its room, when that is open in this window. */
export const openRooms = new Map<string, GroupRoom>()
