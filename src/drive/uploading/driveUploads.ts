import { toast, type ExternalToast } from 'sonner'
import { create } from 'zustand'
import { UnknownOutcome } from '@/core/http/UnknownOutcome'
import { networkStatusMonitor } from '@/core/link/networkStatusMonitor'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { UploadNetworkError } from '@/core/upload/uploadErrors'
import type { UploadRecord } from '@/core/upload/uploadRequest'
import { getDataOwner } from '@/localdata/currentUser'
import { recordsChanged } from '@/localdata/queryCache/recordsChanged'
import type { DirectoryTree } from '@/services/uploads/folders/DirectoryTree'
import { releaseNativeDirectoryTree } from '@/services/uploads/folders/nativeFolders'
import { formatFailureSummary, uploadDirectoryTree } from '@/services/uploads/folders/uploadDirectoryTree'
import { createMediaUploads, type MediaUploads } from '@/services/uploads/mediaUploads'
import { showFailureToast } from '../files/showFailureToast'
import type { DriveTabKey } from '../tabs/driveTabs'

/** Uploads continue when the user leaves the page, so this state is global. */
export const useDriveUploading = create(() => ({ isUploading: false }))

/**
 * Makes the browser ask before it closes the page. Otherwise the remaining files would be missing without any message.
 */
function askBeforeLeaving(event: BeforeUnloadEvent): void {
  event.preventDefault()
  event.returnValue = true // required by older browsers
}

let last: Promise<void> = Promise.resolve()

/**
 * Runs uploads one after the other. If another user signs in meanwhile, the remaining requests fail: the files must not
 * end up in the wrong account.
 */
export function whileUploading(work: (uploads: MediaUploads) => Promise<void>): Promise<void> {
  const owner = getDataOwner()
  const next = () => run(work, owner)
  last = last.then(next, next)
  return last
}

async function run(work: (uploads: MediaUploads) => Promise<void>, owner: string): Promise<void> {
  const isOver = () => getDataOwner() !== owner
  const uploads = Object.fromEntries(
    Object.entries(createMediaUploads(() => undefined)).map(([name, upload]) => [
      name,
      (...values: never[]) => {
        if (isOver()) throw new Error('The session has ended')
        return (upload as (...values: never[]) => unknown)(...values)
      },
    ]),
  ) as unknown as MediaUploads
  useDriveUploading.setState({ isUploading: true })
  window.addEventListener('beforeunload', askBeforeLeaving)
  try {
    await work(uploads)
  } finally {
    window.removeEventListener('beforeunload', askBeforeLeaving)
    useDriveUploading.setState({ isUploading: false })
    if (isOver()) toast.dismiss()
    else recordsChanged('drive')
  }
}

/** The toast stays until the user closes it, because the folder doesn't show which files are missing. */
export const showMissingFiles = (
  id: string | number,
  arrived: number,
  missing: string,
  more: ExternalToast = {},
): void =>
  void toast.warning(`已上传 ${arrived} 个文件，其余没有传上`, {
    ...more,
    id,
    description: missing,
    duration: Infinity,
  })

export type PickedTab = Exclude<DriveTabKey, 'all' | 'webpages'>

const WORDS: Record<PickedTab, string> = { images: '图片', audios: '音频', videos: '视频', files: '文档' }

interface UploadOptions {
  folderId: string | null
  /** Called with the tab in which the file is shown. */
  onUploaded: (tab: DriveTabKey) => void
}

const SEEN_FOR_MS = 6000

/** Uploads a file that the user has chosen as a picture, audio, video or document. */
export const uploadPicked = (
  tab: PickedTab,
  file: File,
  { folderId, onUploaded, onView }: UploadOptions & { onView: (tab: DriveTabKey, record: UploadRecord) => void },
): Promise<void> =>
  whileUploading(async (uploads) => {
    const hadLink = networkStatusMonitor.canRequest()
    try {
      const record = await sendTo(uploads, tab, file, folderId ?? undefined)
      const stored = record.isDocument ? 'files' : tab
      const place = record.webPage ? 'webpages' : stored
      toast.success(record.webPage ? '已保存为网页，可在「网页」分类查看' : `${WORDS[stored]}上传成功`, {
        duration: SEEN_FOR_MS,
        action: { label: '查看', onClick: () => onView(place, record) },
      })
      onUploaded(place)
    } catch (failure) {
      appLogger.error(`[Drive] ${WORDS[tab]}上传失败`, { error: failureText(failure) })
      // If the connection was lost during the upload, the server may still have stored the file. Another upload would
      // create a duplicate, so the user is asked to look first.
      const mayBeStored = hadLink && failure instanceof UploadNetworkError
      const unknown = `没有等到服务器的答复，${WORDS[tab]}可能已经传上，请先查看再重试`
      showFailureToast(`${WORDS[tab]}上传失败，请重试`, mayBeStored ? new UnknownOutcome(unknown, failure) : failure)
    }
  })

function sendTo(uploads: MediaUploads, tab: PickedTab, file: File, folderId?: string): Promise<UploadRecord> {
  if (tab === 'images') return uploads.uploadImageOrFile(file, { folderId })
  if (tab === 'audios') return uploads.uploadAudio(file, file.name, { folderId })
  return tab === 'videos' ? uploads.uploadVideo(file, { folderId }) : uploads.uploadFile(file, { folderId })
}

/** Uploads a chosen folder with its subfolders. */
export const uploadFolder = (
  tree: DirectoryTree,
  { folderId, onUploaded, onViewFolder }: UploadOptions & { onViewFolder: (folderId: string) => void },
): Promise<void> =>
  whileUploading(async (uploads) => {
    const id = toast.loading(`正在准备上传「${tree.name}」`)
    try {
      const result = await uploadDirectoryTree(tree, {
        parentFolderId: folderId,
        uploads,
        onProgress: ({ done, total }) => toast.loading(`正在上传「${tree.name}」 ${done}/${total}`, { id }),
      })
      const arrived = result.fileCount - result.failedFiles.length
      const missing = formatFailureSummary(result)
      if (!arrived && missing) {
        toast.error('文件夹上传失败', { id, description: missing, duration: Infinity })
        return
      }
      const action = { label: '查看', onClick: () => onViewFolder(result.rootFolderId) }
      if (missing) showMissingFiles(id, arrived, missing, { action })
      else toast.success(`文件夹上传成功：${arrived} 个文件`, { id, duration: SEEN_FOR_MS, action })
      onUploaded('files')
    } catch (failure) {
      appLogger.error('[Drive] 文件夹上传失败', { error: failureText(failure) })
      showFailureToast('文件夹上传失败，请重试', failure, id)
    } finally {
      await releaseNativeDirectoryTree(tree)
    }
  })
