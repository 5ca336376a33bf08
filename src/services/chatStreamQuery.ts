import type { ChatContext, ChatReference } from '@/chat/engine/types'

export interface ChatStreamOptions {
  signal?: AbortSignal
  streamId?: string
  context?: ChatContext
  hasVoice?: boolean
  voiceDuration?: string
  voiceText?: string
  audioFileId?: string
  hasImage?: boolean
  imageFileIds?: string[]
  imageFileId?: string
  hasFile?: boolean
  fileId?: string
  fileIds?: string[]
  hasVideo?: boolean
  videoFileId?: string
  hasLocation?: boolean
  latitude?: number
  longitude?: number
  locationName?: string
  address?: string
  skipUserMessage?: boolean
  quotedMessageId?: string | null
  references?: ChatReference[]
  skillSlugs?: string[]
}

const BEFORE_CONTEXT = ['streamId', 'hasVoice', 'voiceDuration', 'voiceText', 'audioFileId'] as const
const AFTER_CONTEXT = [
  'hasImage',
  'imageFileIds',
  'imageFileId',
  'hasFile',
  'fileId',
  'fileIds',
  'hasVideo',
  'videoFileId',
  'hasLocation',
  'latitude',
  'longitude',
  'locationName',
  'address',
  'skipUserMessage',
  'quotedMessageId',
  'references',
  'skillSlugs',
] as const

/** The query string of a chat request. It contains only the options that are set. */
export function chatStreamQuery(
  content: string,
  sessionId: string | undefined,
  options: ChatStreamOptions,
): URLSearchParams {
  const query = new URLSearchParams({ content })
  const add = (name: string, value: string | number | boolean | unknown[] | null | undefined) => {
    if (Array.isArray(value)) {
      if (value.length) query.set(name, JSON.stringify(value))
    } else if (value || value === 0) query.set(name, String(value))
  }
  const { context } = options
  add('sessionId', sessionId)
  for (const name of BEFORE_CONTEXT) add(name, options[name])
  if (context)
    add('context', JSON.stringify({ ...context, type: context.type === 'assistant' ? 'general' : context.type }))
  for (const name of AFTER_CONTEXT) add(name, options[name])
  query.set('adminInline', '1')
  return query
}
