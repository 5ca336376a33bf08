import type { ChatCardData } from '@/chat/engine/cards/types'
import { apiClient } from '@/core/http/apiClient'
import { ignoreNotFound } from '@/core/http/ApiError'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { writeWithRetry, writeOnce } from '@/core/http/writeOnce'
import { queued, creates, sets } from '@/core/http/writes'
import { refreshAfter, refreshThisTab } from '@/localdata/queryCache/recordsChanged'
import { sendToGroupOnce, type GroupDelivery } from './sendToGroupOnce'

export type GroupType = 'goal' | 'free'
export type GroupRole = 'owner' | 'member'

/** A group with the fields that lists show. */
export interface GroupSummary {
  id: string
  name: string
  avatar?: string | null
  type?: GroupType
  goalTitle?: string | null
  lastMessagePreview?: string
  /** ISO time, empty before the first message. */
  lastMessageAt?: string
  memberCount?: number
  unreadCount?: number
  createdAt?: string
}

/** What members see of the owner's goal; the goal itself stays private. */
export interface GroupGoalSnapshot {
  title: string
  keyResults?: { completed: boolean }[]
  targetDate?: string | null
  /** The owner has deleted the goal, so it can't be opened any more. */
  deleted?: boolean
}

export interface GroupRecord {
  id: string
  name: string
  description?: string
  avatar?: string | null
  type: GroupType
  goalId?: string | null
  goalSnapshot?: GroupGoalSnapshot | null
  inviteCode: string
  inviteEnabled: boolean
  myRole: GroupRole
}

export interface GroupMember {
  userId: string
  name: string
  avatar?: string | null
  role: GroupRole
}

export interface GroupDetail {
  group: GroupRecord
  members: GroupMember[]
}

export interface GroupInvite {
  id: string
  groupName: string
  groupAvatar?: string | null
  inviterName: string
  memberCount: number
  goalTitle?: string | null
}

export interface GroupInvitePreview {
  /** The group's id. */
  id: string
  name: string
  avatar?: string | null
  ownerName: string
  description?: string
  memberCount: number
  goalTitle?: string | null
  inviteEnabled: boolean
  alreadyMember: boolean
}

export interface GroupBadge {
  unreadCount: number
  pendingInviteCount: number
  total: number
}

interface JoinAnswer {
  /** False if the user was already a member. */
  joined: boolean
  groupId: string
}

export interface GroupFile {
  id: string
  url?: string
  filename?: string
  size?: number
  mimeType?: string
}

export interface GroupShareSnapshot {
  title: string
  ownerName: string
  messages: { role: string; content: string; createdAt?: string }[]
}

export interface GroupMessage {
  id: string
  role: 'user' | 'assistant' | 'system'
  type: 'text' | 'image' | 'voice' | 'video' | 'file' | 'card' | 'share' | 'system'
  /** For a file or video its name, for a voice message its text. */
  content?: string
  createdAt: string
  author?: { id: string; name: string; avatar?: string | null }
  recalled?: boolean
  readCount?: number
  memberCount?: number
  quoted?: {
    id: string
    role?: string
    type?: string
    content?: string
    authorName?: string
    thumbnailUrl?: string
    mediaUrl?: string
  } | null
  image?: { id: string; url?: string; aiDescription?: string; livePhotoVideo?: { id: string; url?: string } | null }
  file?: GroupFile
  video?: GroupFile
  /** `duration` is in seconds. */
  audio?: { id: string; url?: string; duration?: number }
  voiceText?: string
  card?: ChatCardData
  share?: GroupShareSnapshot
  /** Set on this device when an attachment was moved into the private space. */
  privacyLocked?: boolean
  /** The sender has deleted the file. */
  fileDeleted?: boolean
  /** Set on this device while the message is being sent, waits for a connection, or has failed. */
  unsent?: 'sending' | 'waiting' | 'failed'
}

export type GroupMessageInput =
  | { type: 'text'; content: string; quotedMessageId?: string }
  | { type: 'image'; imageFileId: string }
  | { type: 'video' | 'file'; fileId: string; content?: string }
  | {
      type: 'voice'
      audioFileId: string
      duration: number
      voiceText?: string
      content?: string
      quotedMessageId?: string
    }

export interface GroupMessagePage {
  /** Oldest first. */
  messages: GroupMessage[]
  nextCursor?: string | null
  hasMore: boolean
}

export interface NewGroup {
  name: string
  type: GroupType
  description?: string
  goalId?: string
}

export interface GroupChanges {
  name?: string
  description?: string
  /** Empty for a group without a goal. */
  goalId?: string | null
  inviteEnabled?: boolean
  /** Updates the copy of the goal that members see. */
  refreshGoalSnapshot?: boolean
}

const at = (groupId: string): string => `/groups/${pathSegment(groupId)}`

const deliver = async (
  groupId: string,
  path: string,
  body: object,
  delivery: GroupDelivery,
  shown?: readonly GroupMessage[],
) =>
  sendToGroupOnce({
    groupId,
    delivery,
    shown,
    send: async () => apiClient.post<GroupMessage>(`${at(groupId)}${path}`, body),
    readNewest: async () => GroupsApi.getMessages(groupId),
  })

/**
 * Invite codes that were sent, but without a successful response yet. If only the response was lost, the user has
 * already joined.
 */
const unanswered = new Set<string>()

const join = (code: string): Promise<JoinAnswer> =>
  writeWithRetry(async () => {
    const isAgain = unanswered.has(code)
    unanswered.add(code)
    const { joined, groupId } = await apiClient.post<JoinAnswer>('/groups/join', { code })
    unanswered.delete(code)
    // After a lost response, the repeated request returns `joined: false`, because the user is already a member.
    // Without `isAgain`, the app would say "你已在这个群里" to a user who has only just joined.
    return { joined: joined || isAgain, groupId }
  })

export const GroupsApi = {
  createGroup: (group: NewGroup) => refreshAfter(creates.post<GroupRecord>('/groups', group), 'groups'),
  getGroups: () => apiClient.get<{ groups: GroupSummary[] }>('/groups'),
  getGroup: async (groupId: string) => apiClient.get<GroupDetail>(at(groupId)),
  updateGroup: async (groupId: string, changes: GroupChanges) =>
    refreshAfter(sets.patch(at(groupId), changes), 'groups'),
  dissolveGroup: async (groupId: string) => refreshAfter(deleteOnce(at(groupId)), 'groups'),

  previewInvite: async (code: string) => apiClient.get<GroupInvitePreview>(`/groups/invites/${pathSegment(code)}`),
  joinGroup: (code: string) => refreshAfter(join(code), 'groups'),
  /** `identifier` is the phone number or user name of the invited user. */
  inviteMember: async (groupId: string, identifier: string) =>
    sets.about([identifier]).post<{ inviteeName: string }>(`${at(groupId)}/invites`, { identifier }),
  getPendingInvites: () => apiClient.get<{ invites: GroupInvite[] }>('/groups/invites/pending'),
  acceptInvite: async (id: string, look: () => Promise<JoinAnswer | undefined>) =>
    refreshAfter(
      writeOnce(() => apiClient.post<JoinAnswer>(`/groups/invites/${pathSegment(id)}/accept`), look),
      'groups',
    ),
  declineInvite: async (id: string) =>
    refreshAfter(sets.post(`/groups/invites/${pathSegment(id)}/decline`).catch(ignoreNotFound), 'groups'),
  getBadge: () => apiClient.get<GroupBadge>('/groups/badge'),
  resetInviteCode: async (groupId: string, isReset: () => Promise<boolean>) =>
    writeOnce(() => apiClient.post<{ inviteCode: string }>(`${at(groupId)}/invite-code/reset`), isReset),

  getMembers: async (groupId: string) => apiClient.get<GroupMember[]>(`${at(groupId)}/members`),
  removeMember: async (groupId: string, userId: string) => deleteOnce(`${at(groupId)}/members/${pathSegment(userId)}`),

  getMessages: async (groupId: string, cursor?: string | null, limit = 30) =>
    apiClient.get<GroupMessagePage>(`${at(groupId)}/messages`, { limit, cursor }),
  getMessagesAround: async (groupId: string, messageId: string) =>
    apiClient.get<GroupMessagePage>(`${at(groupId)}/messages/around`, { messageId }),
  /**
   * If the response is lost, the new message is looked for in the group by its content. `shown` are the messages that
   * were already on the screen, so that an older one with the same content isn't taken for the new one.
   */
  sendMessage: async (groupId: string, message: GroupMessageInput, shown?: readonly GroupMessage[]) =>
    deliver(groupId, '/messages', message, message, shown),
  deleteMessage: async (groupId: string, messageId: string) =>
    deleteOnce(`${at(groupId)}/messages/${pathSegment(messageId)}`),
  recallMessage: async (groupId: string, messageId: string) =>
    sets.post<GroupMessage>(`${at(groupId)}/messages/${pathSegment(messageId)}/recall`),
  shareConversation: async (groupId: string, share: { sessionId?: string; messageIds?: string[] }) =>
    deliver(groupId, '/shares', share, { type: 'share', ...share }),
  shareWebPage: async (groupId: string, page: { token: string }) =>
    deliver(groupId, '/shares/webpage', page, { type: 'card', ...page }),
  async markRead(groupId: string) {
    await queued.post(`${at(groupId)}/read`)
    // Only the number of unread messages has changed. `refreshAfter` would load everything again for each new message.
    refreshThisTab('groups')
  },
}
