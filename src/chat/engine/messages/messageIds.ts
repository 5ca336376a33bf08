import type { ChatMessage } from '../types'

/** Prefixes of the ids that messages have until the server has saved them. */
export const TEMP_MESSAGE_PREFIXES = Object.freeze([
  'user-temp-',
  'bot-temp-',
  'voice-temp-',
  'image-temp-',
  'file-temp-',
  'video-temp-',
] as const)

export const isTempMessageId = (value: unknown): boolean =>
  typeof value === 'string' && TEMP_MESSAGE_PREFIXES.some((prefix) => value.startsWith(prefix))

/** Prefixes of other ids that exist only on this device. Deleting such a message needs no request. */
const OTHER_CLIENT_PREFIXES = [
  'location-temp-',
  'text-batch-',
  'media-batch-',
  'file-batch-',
  'directory-batch-',
  'user-card-',
  'card-',
  'system-card-',
  'diary-loading-',
  'greeting-',
  'voice-offline-',
]

export const isClientOnlyMessageId = (value: unknown): boolean =>
  isTempMessageId(value) ||
  (typeof value === 'string' && OTHER_CLIENT_PREFIXES.some((prefix) => value.startsWith(prefix)))

export const isGreetingId = (id: string): boolean => id.startsWith('greeting-')

/** True for the card of the record that a conversation is about. Opening the conversation always adds this card. */
export const isOpeningCardId = (id: string): boolean => id.startsWith('system-card-')

/** The React key of a message. It stays the same when the server's copy replaces the message. */
export const rowKeyOf = ({ rowId, streamId, id }: ChatMessage): string => rowId ?? streamId ?? id
