/** Images and files that one message may carry. */
export const MAX_ATTACHMENTS_PER_SEND = 20

/** Empty filters let the phone's picker offer every file; the composers sort them afterwards. */
export const CHAT_DOCUMENT_ACCEPT = ''
/** @public */
export const CHAT_FILE_ACCEPT = ''
/** @public */
export const NOTE_FILE_ACCEPT = ''
/** @public */
export const NOTE_DOCUMENT_ACCEPT = ''

/** @public */
export const COMPANION_AVATARS = [
  { id: 'default', emoji: '🌟', name: '岚汐' },
  { id: 'cat', emoji: '🐱', name: '猫咪' },
  { id: 'owl', emoji: '🦉', name: '智慧猫头鹰' },
  { id: 'star', emoji: '⭐', name: '星星' },
  { id: 'moon', emoji: '🌙', name: '月亮' },
] as const
