import type { SendingMessage } from '@/chat/engine/attachments/sendingMedia'
import type { ChatFile } from '@/chat/engine/types'
import type { PlainFile } from '@/media/private/vaultFiles'

/**
 * Returns the files to move into the private space, each of them once. Files that are still being sent are left out.
 */
export function collectVaultFiles(jottings: readonly SendingMessage[]): PlainFile[] {
  const found = new Map<string, PlainFile>()
  for (const { file, url, content = '' } of jottings.flatMap(filesOf)) {
    const { id, filename = '', mimeType = '', thumbnailUrl, livePhotoVideo, webPage } = file
    if (!id || found.has(id)) continue
    const livePhotoVideoUrl = livePhotoVideo?.url
    found.set(id, {
      id,
      url: url ?? file.url,
      thumbnailUrl,
      livePhotoVideoUrl,
      filename: filename || content,
      mimeType,
      webPageToken: webPage?.token,
    })
  }
  return [...found.values()]
}

interface Found {
  file: ChatFile
  url?: string
  content?: string
}

function filesOf(jotting: SendingMessage): Found[] {
  const { type, content, sending, privacyLocked } = jotting
  if (sending || privacyLocked) return []
  const single = (file: ChatFile | undefined, id = '', url?: string): Found[] =>
    file || id ? [{ file: { ...file, id: file?.id || id }, url, content }] : []
  const several = (files: ChatFile[] = [], ids: string[] = [], urls: string[] = []): Found[] =>
    files.map((file, at) => ({ file: { ...file, id: file.id || (ids[at] ?? '') }, url: urls[at] }))

  const images = several(jotting.imageFiles, jotting.imageFileIds, jotting.imageUrls)
  switch (type) {
    case 'image':
      return images.length ? images : single(jotting.imageFile, jotting.imageFileId, jotting.imageUrl)
    case 'video': {
      const videos = several(jotting.videoFiles, [jotting.videoFileId ?? ''], jotting.videoUrls)
      return [...(videos.length ? videos : single(jotting.videoFile, jotting.videoFileId, jotting.videoUrl)), ...images]
    }
    case 'file':
      return single(jotting.fileFile, jotting.fileFileId, jotting.fileUrl)
    case 'audio':
      return single(jotting.audioFile, jotting.audioFileId, jotting.audioUrl)
    default:
      return []
  }
}
