import { isNotFound } from '@/core/http/ApiError'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { audioFilesApi, trackOf } from '@/media/audio/audioFilesApi'
import { listPrivateTracks } from '@/media/audio/privateAudio'
import type { AudioTrack } from '@/media/audio/useAudioPlayerStore'
import { MessageApi } from '@/services/MessageApi'

/** The track that the player page's URL asks for. */
export interface AskedTrack {
  id: string | null
  fileId: string | null
  isPrivate: boolean
  autoPlay: boolean
  /** Set if the URL contains all details of the track. */
  given?: AudioTrack
}

const positive = (text: string | null): number | undefined => (Number(text) > 0 ? Number(text) : undefined)

export function readAskedTrack(search: string): AskedTrack {
  const query = new URLSearchParams(search)
  const text = (name: string) => query.get(name) || undefined
  const fileId = query.get('fileId')
  const isPrivate = query.get('vault') === '1'
  const url = text('url')
  const given = fileId &&
    url &&
    !isPrivate && {
      id: fileId,
      url,
      filename: text('name') ?? '音频',
      title: text('title'),
      artist: text('artist'),
      duration: positive(query.get('duration')),
      size: positive(query.get('size')),
    }
  return { id: query.get('id'), fileId, isPrivate, autoPlay: query.get('autoPlay') === '1', given: given || undefined }
}

const findFile = async (id: string): Promise<AudioTrack> => trackOf(await audioFilesApi.getAudioById(id))

/** Finds the requested track. Returns undefined if it doesn't exist, and throws if it can't be loaded. */
export async function findAskedTrack({ id, fileId, isPrivate, given }: AskedTrack): Promise<AudioTrack | undefined> {
  if (given) return given
  if (fileId && isPrivate)
    return logged('加载隐私音频失败', { fileId }, async () =>
      (await listPrivateTracks()).find((track) => track.id === fileId),
    )
  if (fileId) return logged('加载音频详情失败', { fileId }, () => findFile(fileId))
  return id ? findByMessage(id) : undefined
}

async function logged<T>(what: string, details: object, find: () => Promise<T>): Promise<T | undefined> {
  try {
    return await find()
  } catch (failure) {
    appLogger.error(`[AudioPlayer] ${what}`, { ...details, error: failureText(failure) })
    if (isNotFound(failure)) return undefined
    throw failure
  }
}

interface AudioMessage {
  type?: string
  content?: string
  audioUrl?: string
  audioFileId?: string
  duration?: number
  audioFile?: { id?: string; url?: string; filename?: string; title?: string; artist?: string; size?: number }
}

/** `id` in the URL is a message id, or a file id if the floating mini player has opened the page. */
async function findByMessage(messageId: string): Promise<AudioTrack | undefined> {
  let message: AudioMessage
  try {
    message = (await MessageApi.getById(messageId)) as AudioMessage
  } catch (failure) {
    appLogger.warn('[AudioPlayer] 按消息加载失败，尝试按文件 ID 加载', { messageId, error: failureText(failure) })
    return logged('加载音频失败', { messageId }, () => findFile(messageId))
  }
  const { type, content, audioUrl, audioFile, duration } = message
  // Voice messages are played here too: the phone's media notification opens this page for them.
  if (type !== 'audio' && type !== 'voice') {
    appLogger.warn('[AudioPlayer] 消息不是音频类型', { messageId })
    return undefined
  }
  const fileId = message.audioFileId || audioFile?.id
  const url = audioUrl || audioFile?.url
  // If the message has no URL, the file's own record has it.
  if (!url && fileId) return logged('加载音频详情失败', { fileId }, () => findFile(fileId))
  return {
    id: fileId || messageId,
    url: url ?? '',
    filename: audioFile?.filename || content || '音频',
    title: audioFile?.title || undefined,
    artist: audioFile?.artist || undefined,
    duration: duration || undefined,
    size: audioFile?.size || undefined,
  }
}
