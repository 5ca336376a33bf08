import { toReferencePayload, type ReferencedMedia } from '../attachments/referencedMedia'
import type { ChatReference } from '../types'
import type { ChatSendOptions } from '../useChatController'

interface Attached {
  imageFileIds?: readonly string[]
  videoFileIds?: readonly string[]
  fileIds?: readonly (string | undefined)[]
  references?: readonly ReferencedMedia[]
}

/** Returns the request fields that list the attachments of a question: first uploaded files, then drive files. */
export function questionAttachments({
  imageFileIds = [],
  videoFileIds = [],
  fileIds = [],
  references = [],
}: Attached): ChatSendOptions {
  const referenced = (type: ReferencedMedia['type']) =>
    references.filter((item) => item.type === type).map(({ fileId }) => fileId)
  const images = [...imageFileIds, ...referenced('image')]
  const [video] = [...videoFileIds, ...referenced('video')]
  const files = [...new Set([...fileIds, ...referenced('file')])]
  return {
    ...(images.length && { hasImage: true, imageFileIds: images }),
    ...(files.length && { hasFile: true, fileId: files[0], fileIds: files }),
    ...(video && { hasVideo: true, videoFileId: video }),
    ...(references.length && { references: toReferencePayload(references) as unknown as ChatReference[] }),
  }
}
