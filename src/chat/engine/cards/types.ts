export const CHAT_CARD_TYPES = [
  'diary',
  'diary_pending',
  'agent_progress',
  'job_question',
  'goal',
  'finance',
  'goal_change_proposal',
  'drive_change_proposal',
  'todo',
  'team',
  'webpage',
  'meditation',
  'call',
  'schedule_task',
  'habit',
  'breakthrough',
  'daily_digest',
  'workout',
  'audio',
  'music',
  'directory',
] as const

/** The kind of record that a card shows. */
export type ChatCardType = (typeof CHAT_CARD_TYPES)[number]

/**
 * A card as the server sends it. Each kind has fields of its own, which its component reads;
 * only what every card path needs is named here.
 */
export interface ChatCardData {
  type: ChatCardType
  /** The record's id; team cards carry `discussionId` instead, pending diaries neither. */
  id?: string
  discussionId?: string
  deleted?: boolean
  /** The reply's text refers to the card by a token, so it is no message of its own. */
  inline?: boolean
  [field: string]: unknown
}
