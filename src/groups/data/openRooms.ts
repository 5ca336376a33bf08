import type { GroupRoom } from '../room/GroupRoom'

/** The open rooms of this window, by group. A message that is sent from elsewhere appears in them at once. */
export const openRooms = new Map<string, GroupRoom>()
