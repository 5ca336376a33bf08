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
 * A card as the server sends it. Each type has more fields, which its own component reads;
 * only the common fields are declared here.
 */
export interface ChatCardData {
  type: ChatCardType
  /** The id of the record. Team cards have a `discussionId` instead, and cards of unfinished diaries have no id. */
  id?: string
  discussionId?: string
  deleted?: boolean
  /** The card is shown inside the text of a reply, where a token refers to it, and not as a separate message. */
  inline?: boolean
  [field: string]: unknown
}
