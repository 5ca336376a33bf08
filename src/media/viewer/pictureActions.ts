import { toast } from 'sonner'
import { deleteOnce } from '@/core/http/deleteOnce'
import { pathSegment } from '@/core/http/pathSegment'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { ImageViewerMetadata } from '@/core/navigation/imageViewerStore'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'
import { messageOf } from '@/core/text/messageOf'
import { refreshAlbumAfterDelete } from '@/media/album/albumImagesApi'
import { downloadImage } from '@/media/images/downloadImage'
import { isLocalUrl, readPicture } from '@/media/images/readPicture'
import { vaultFiles } from '@/media/private/vaultFiles'
import {
  cachedFileUri,
  downloadRemoteFileToDevice,
  fetchIntoCache,
  saveDecryptedFile,
  writeIntoCache,
  type SaveTarget,
} from '@/media/saving/saveToDevice'
import { extensionOfUrl, plainFileOf } from './pictureFileNames'

/** The viewer's actions for the current picture. Each shows its result in a toast, and none of them rejects. */

export interface ShownPicture {
  url: string
  metadata: ImageViewerMetadata
  vaultMode: boolean
}

const isCancellation = (failure: unknown): boolean =>
  (failure as Error | null)?.name === 'AbortError' || /cancel/i.test(failureText(failure))

export async function sharePictureOutside({ url }: ShownPicture): Promise<void> {
  const name = `velmorine_${Date.now()}.${extensionOfUrl(url)}`
  try {
    if (isNativeApp()) await shareFromPhone(url, name)
    else await shareFromBrowser(url, name)
  } catch (failure) {
    // The user has closed the system's share dialog: this is not an error.
    if (isCancellation(failure)) return
    appLogger.error('[ImageViewer] 分享图片失败', { error: failureText(failure) })
    toast.error('分享失败，请重试')
  }
}

async function shareFromPhone(url: string, path: string): Promise<void> {
  if (isLocalUrl(url)) await writeIntoCache(await readPicture(url), path)
  else await fetchIntoCache({ url }, path)
  const files = [await cachedFileUri(path)]
  await nativePlugins.share.share({ title: '分享图片', dialogTitle: '分享图片', files })
}

async function shareFromBrowser(url: string, name: string): Promise<void> {
  const picture = await readPicture(url)
  const files = [new File([picture], name, { type: picture.type || 'image/jpeg' })]
  if (navigator.canShare?.({ files }))
    try {
      return await navigator.share({ files, title: '分享图片' })
    } catch (failure) {
      // If the picture took too long to load, the browser refuses to share it. Then it is downloaded.
      if ((failure as Error | null)?.name !== 'NotAllowedError') throw failure
    }
  if ((await downloadImage(url)) === 'saved') toast.success('已下载图片，可在本地分享')
}

const sayWhereSaved = (target: SaveTarget): void =>
  void toast.success(target === 'gallery' ? '图片已保存到相册' : '图片已保存到本地')

export async function downloadPicture(picture: ShownPicture): Promise<void> {
  const { url, vaultMode } = picture
  try {
    if (vaultMode) sayWhereSaved(await saveDecryptedPicture(picture))
    else if (isNativeApp()) {
      const name = `velmorine_${new Date().toISOString().replace(/[:.]/g, '-')}`
      const save = async () =>
        isLocalUrl(url)
          ? saveDecryptedFile(await readPicture(url), name)
          : downloadRemoteFileToDevice(url, `${name}.${extensionOfUrl(url)}`)
      sayWhereSaved(await save())
    } else if ((await downloadImage(url)) === 'saved') toast.success('图片已下载')
  } catch (failure) {
    appLogger.error('[ImageViewer] 下载图片失败', { error: failureText(failure) })
    toast.error('下载失败，请重试')
  }
}

async function saveDecryptedPicture({ url, metadata }: ShownPicture): Promise<SaveTarget> {
  const { fileId, encVersion = 0, sourceUrl, mimeType, filename = `velmorine_${Date.now()}` } = metadata
  const vault = vaultFiles()
  const read = async () => {
    if (vault && fileId) return vault.read({ fileId, encVersion, url: sourceUrl, mimeType })
    const answer = await fetch(url)
    if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
    return answer.blob()
  }
  return saveDecryptedFile(await read(), filename)
}

/** Moves a picture into the private space. Returns true if it was moved. */
export async function movePictureIntoVault({ url, metadata }: ShownPicture): Promise<boolean> {
  const { fileId } = metadata
  if (!fileId) {
    toast.info('该图片暂不支持加入隐私空间')
    return false
  }
  try {
    return !!(await vaultFiles()?.moveIn([plainFileOf(fileId, metadata, url)]))?.length
  } catch (failure) {
    appLogger.error('[ImageViewer] 加入隐私空间失败', { error: failureText(failure) })
    return false
  }
}

/** Deletes a picture permanently. Returns false on a failure: the dialog stays open for another try. */
export async function deletePicture(fileId: string, vaultMode: boolean): Promise<boolean> {
  try {
    if (vaultMode) await vaultFiles()!.remove(fileId)
    else {
      const path = `/upload/${pathSegment(fileId)}?hard=true`
      const answer = await deleteOnce<{ deletedMessageIds?: string[] }>(path)
      refreshAlbumAfterDelete(answer?.deletedMessageIds, [fileId]).catch((failure: unknown) =>
        appLogger.warn('[ImageViewer] 未能刷新图片列表', { error: failureText(failure) }),
      )
    }
  } catch (failure) {
    appLogger.error('[ImageViewer] 删除图片失败', { error: failureText(failure) })
    toast.error(messageOf(failure, '删除失败，请重试'))
    return false
  }
  toast.success('图片已删除')
  return true
}
