import type { ShareImportItem } from '@/chat/engine/attachments/shareImportStores'
import { createSafeObjectUrl } from '@/core/device/createSafeObjectUrl'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { readNativeFile } from '@/core/platform/readNativeFile'
import { extractExifMetadata } from '@/core/upload/media/extractExifMetadata'
import { extractMotionPhotoVideo } from '@/core/upload/media/extractMotionPhotoVideo'
import { isWechatRecordZipName } from '@/media/files/chatRecordNames'
import { newShareId, type ShareDraft } from './shareDrafts'

/** Reads a file that another app has shared, and converts it for a composer. */
export async function importSharedFile(draft: ShareDraft): Promise<{ items: ShareImportItem[]; text?: string }> {
  const file = await readNativeFile(draft, '分享文件')
  const id = newShareId()
  const { name } = draft
  const asItWas: ShareImportItem = { id, type: 'file', url: '', file, name, size: draft.size || file.size }
  if (isWechatRecordZipName(name)) return (await unpack(id, file)) ?? { items: [asItWas] }
  // `kind` is sometimes guessed from the file name. Without an image type, the web view may be unable to show the
  // picture, so it is imported as a file.
  const isPicture = draft.kind === 'image' && file.type.startsWith('image/')
  return { items: [isPicture ? await importPicture(id, file, name) : asItWas] }
}

/**
 * WeChat shares even a single photo or message as an archive. Returns the content of such an archive, or null if the
 * archive itself should be imported.
 */
async function unpack(id: string, file: File): Promise<{ items: ShareImportItem[]; text?: string } | null> {
  try {
    const { unpackWechatSharePackage } = await import('@/drive/chatRecords/unpackWechatSharePackage')
    const found = await unpackWechatSharePackage(file)
    if (found?.kind !== 'media') return found && { items: [], text: found.text }
    const items = found.items.map(async ({ kind, file: part }, index): Promise<ShareImportItem> => {
      const partId = `${id}-${index}`
      return kind === 'image'
        ? importPicture(partId, part, part.name)
        : { id: partId, type: 'file', url: '', file: part, name: part.name, size: part.size }
    })
    return { items: await Promise.all(items) }
  } catch (failure) {
    appLogger.warn('[ShareInbox] 聊天记录包解包失败，按 zip 附件导入', {
      name: file.name,
      error: failureText(failure),
    })
    return null
  }
}

async function importPicture(id: string, file: File, name: string): Promise<ShareImportItem> {
  const [exif, videoFile] = await Promise.all([
    extractExifMetadata(file),
    extractMotionPhotoVideo(file).catch((failure: unknown) => {
      appLogger.warn('[ShareInbox] 动态照片检测失败，按普通图片导入', { name, error: failureText(failure) })
      return null
    }),
  ])
  if (videoFile) appLogger.info('[ShareInbox] 检测到动态照片，已提取内嵌视频', { name, videoSize: videoFile.size })
  const hasExif = exif.shotAt || exif.latitude !== undefined || exif.cameraMake
  return {
    id,
    type: 'image',
    url: await createSafeObjectUrl(file),
    file,
    name,
    size: file.size,
    ...(videoFile && { videoFile }),
    ...(hasExif && { exif }),
  }
}
