/** Maximum number of images and files in one message. */
export const MAX_ATTACHMENTS_PER_SEND = 20

/** Values of the `accept` attribute. They are empty so that the phone's file picker offers every file. */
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
