import { create } from 'zustand'

const GROUP_CHAT_CONTEXT_TTL_MS = 1_800_000

interface GroupChatContext {
  groupId: string | null
  groupName: string
  updatedAt: number
  setGroupChatContext(groupId: string, groupName: string): void
  clearGroupChatContext(): void
}

const NONE = { groupId: null, groupName: '', updatedAt: 0 }

/** The group from which the user came to ask the assistant alone; it counts for half an hour. */
export const useGroupChatContextStore = create<GroupChatContext>()((set) => ({
  ...NONE,
  setGroupChatContext: (groupId, groupName) => set({ groupId, groupName, updatedAt: Date.now() }),
  clearGroupChatContext: () => set(NONE),
}))

export function recentGroupChatContext(
  maxAgeMs = GROUP_CHAT_CONTEXT_TTL_MS,
): { groupId: string; groupName: string } | null {
  const { groupId, groupName, updatedAt } = useGroupChatContextStore.getState()
  return groupId && Date.now() - updatedAt <= maxAgeMs ? { groupId, groupName } : null
}
