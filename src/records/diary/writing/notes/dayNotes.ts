import type { ChatFile, ChatMessage } from '@/chat/engine/types'
import type { Jotting } from '../../jottings/list/jotting'
import type { SavedJotting } from '../../jottings/sending/JottingHost'

/** A jotting in the server's response for a day. */
export interface DayNote {
  id: string
  content?: string | null
  timestamp?: string
  /** When the user wrote the jotting. `timestamp` is when the server received it. */
  createdAt?: string
  hasVoice?: boolean
  isAudioFile?: boolean
  audioFileName?: string
  audioUrl?: string
  audioFileId?: string
  /** "1:05", or seconds. */
  voiceDuration?: string | number
  voiceText?: string
  hasImage?: boolean
  imageFileId?: string
  imageFileIds?: string[]
  imageUrl?: string
  imageUrls?: string[]
  hasFile?: boolean
  fileFileId?: string
  fileFile?: ChatFile
  hasVideo?: boolean
  videoFileId?: string
  videoFile?: ChatFile
  videoUrl?: string
  /** All its files are in the private space. */
  privacyLocked?: boolean
}

function secondsOf(duration: string | number | undefined): number {
  const [first = 0, second] = String(duration ?? 0)
    .split(':')
    .map(Number)
  const seconds = second === undefined ? first : first * 60 + second
  return Number.isFinite(seconds) ? seconds : 0
}

function detailsOf(note: DayNote): Partial<ChatMessage> & Pick<ChatMessage, 'type'> {
  const { audioUrl, audioFileId = '', imageUrl, imageUrls, imageFileIds, fileFile, videoFile, videoUrl } = note
  if (note.hasVoice && audioUrl) {
    const sound = { audioUrl, audioFileId, duration: secondsOf(note.voiceDuration) }
    if (note.isAudioFile) return { type: 'audio', content: note.audioFileName || note.content || '音频', ...sound }
    return { type: 'voice', ...sound, ...(note.voiceText && { voiceText: note.voiceText }) }
  }
  if (note.hasImage && imageUrl) {
    const imageFileId = note.imageFileId ?? imageFileIds?.[0] ?? ''
    return {
      type: 'image',
      imageFileId,
      imageFileIds,
      imageUrl,
      ...(imageUrls && imageUrls.length > 1 && { imageUrls }),
    }
  }
  if (note.hasFile && fileFile) return { type: 'file', fileFileId: note.fileFileId ?? fileFile.id, fileFile }
  if (note.hasVideo && (videoFile || videoUrl)) {
    const videoFileId = note.videoFileId ?? videoFile?.id ?? ''
    return { type: 'video', videoFileId, videoFile, videoUrl, duration: videoFile?.duration }
  }
  return { type: 'text' }
}

/** Converts a jotting from the server's response to the type that lists use. */
export const noteToJotting = (note: DayNote): Jotting => ({
  id: note.id,
  role: 'user',
  content: note.content ?? '',
  timestamp: note.timestamp,
  createdAt: note.createdAt ?? note.timestamp,
  ...detailsOf(note),
})

/** The photos of a jotting, for the diary of its day. Empty while they are being uploaded. */
export function arrivedPhotos({ id: noteId, type, sending, error, ...photos }: SavedJotting) {
  if (type !== 'image' || sending || error) return []
  const { imageFileIds = [], imageUrls = [], imageUrl = '' } = photos
  return imageFileIds.map((id, at) => ({ id, url: imageUrls[at] ?? imageUrl, noteId }))
}
