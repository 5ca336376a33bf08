/*
 * Turns one group message into the shape that the chat's components display. The shared fields are
 * set first, as for a text message, and the fields for the message's type are spread over them
 * last, so these win. A quoted message is converted separately, with only a few of its fields
 * adjusted.
 */
import { VOICE_OFFLINE_QUEUED_TEXT } from '@/chat/engine/messages/speechResults'
import type { ChatFile, ChatMessage } from '@/chat/engine/types'
import type { GroupFile, GroupMessage } from '@/services/GroupsApi'

/**
 * The defaults come before the spread, so a file's own name, size or type replaces them.
 */
const fileOf = (file: GroupFile | null | undefined): ChatFile | undefined =>
  file ? { filename: '', size: 0, mimeType: '', ...file } : undefined

/**
 * Converts a group message for the chat's components. Messages of other members are shown on the left, like those of
 * the assistant.
 */
export function groupMessageToChatMessage(message: GroupMessage, isOwn: boolean): ChatMessage {
  const { id, createdAt, role, type, content = '', quoted, privacyLocked, fileDeleted, card } = message
  // For example, role 'user' with `isOwn` false becomes role 'assistant' with `isFromMember` true,
  // and this flag is then what tells a member from the real assistant.
  const isFromMember = role === 'user' && !isOwn
  return {
    id,
    createdAt,
    timestamp: createdAt,
    role: isFromMember ? 'assistant' : role,
    isFromMember,
    quotedMessageId: quoted?.id ?? null,
    quotedMessage: quoted ? quotedMessageOf(quoted) : null,
    privacyLocked,
    // The card of a deleted page says that it can be restored, but only its owner can do that.
    fileDeleted: fileDeleted || (isFromMember && card?.deleted === true),
    type: 'text',
    content,
    ...contentOf(message, type),
  }
}

/**
 * Spread last into a voice message, so `content` here replaces the message's own text until it is
 * sent.
 */
const UNSENT: Record<NonNullable<GroupMessage['unsent']>, Partial<ChatMessage>> = {
  sending: { sending: true, content: '语音识别中...' },
  waiting: { offlineQueued: true, content: VOICE_OFFLINE_QUEUED_TEXT },
  failed: { error: true, content: '发送失败' },
}

function quotedMessageOf(quoted: NonNullable<GroupMessage['quoted']>): ChatMessage['quotedMessage'] {
  const { role, type, content, ...rest } = quoted
  return {
    ...rest,
    role: role === 'user' ? 'user' : 'assistant',
    type: type as ChatMessage['type'],
    content: content || '[消息]',
  }
}

/**
 * Returns only what differs from a text message. A card or share without its data omits `type`, so
 * it stays 'text' and shows its content or a placeholder.
 */
function contentOf(message: GroupMessage, type: GroupMessage['type']): Partial<ChatMessage> {
  const { content, image, file, audio, video, card, share, voiceText } = message
  switch (type) {
    case 'image': {
      // `aiDescription` is taken out so that it becomes `imageDescription` and doesn't end up in
      // `imageFile`.
      const { aiDescription, ...picture } = image ?? {}
      return {
        type,
        imageFileId: image?.id,
        imageUrl: image?.url,
        imageDescription: aiDescription,
        imageFile: image ? { filename: '图片', size: 0, mimeType: 'image/webp', ...picture, id: image.id } : undefined,
      }
    }
    case 'file':
      return { type, fileFileId: file?.id ?? '', fileUrl: file?.url, fileFile: fileOf(file) }
    case 'voice':
      return {
        type,
        audioFileId: audio?.id ?? '',
        audioUrl: audio?.url,
        duration: audio?.duration ?? 0,
        voiceText,
        ...(message.unsent && UNSENT[message.unsent]),
      }
    case 'video':
      return { type, videoFileId: video?.id ?? '', videoUrl: video?.url, videoFile: fileOf(video) }
    case 'card':
      return card ? { type, card } : { content: content || '[卡片]' }
    case 'share':
      return share ? { type, content: share.title, share } : { content: content || '[AI 对话分享]' }
    default:
      return {}
  }
}
