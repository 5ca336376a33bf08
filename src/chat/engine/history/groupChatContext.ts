import { create } from 'zustand'
import { currentChatUserId } from './currentChatUserId'

const GROUP_CHAT_CONTEXT_TTL_MS = 1_800_000

interface GroupChatContext {
  groupId: string | null
  groupName: string
  updatedAt: number
  /** The user who has opened the chat. The next user of this device must not ask about the group. */
  userId: string
  setGroupChatContext(groupId: string, groupName: string): void
  clearGroupChatContext(): void
}

const NONE = { groupId: null, groupName: '', updatedAt: 0, userId: '' }

/**
 * The group from which the user has opened the private chat with the assistant. For half an hour, questions are sent
 * with it as context.
 */
export const useGroupChatContextStore = create<GroupChatContext>()((set) => ({
  ...NONE,
  setGroupChatContext: (groupId, groupName) =>
    set({ groupId, groupName, updatedAt: Date.now(), userId: currentChatUserId() }),
  clearGroupChatContext: () => set(NONE),
}))

export function recentGroupChatContext(
  maxAgeMs = GROUP_CHAT_CONTEXT_TTL_MS,
): { groupId: string; groupName: string } | null {
  const { groupId, groupName, updatedAt, userId } = useGroupChatContextStore.getState()
  const isRecent = Date.now() - updatedAt <= maxAgeMs
  return groupId && isRecent && userId === currentChatUserId() ? { groupId, groupName } : null
}
