import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { driveApi, webPageItem, type DriveItem } from '@/services/driveApi'
import { createMediaUploads, type MediaUploads } from '../mediaUploads'
import { uniqueFolderName, type DirectoryTree, type UploadSource } from './DirectoryTree'
import { toUploadFile } from './nativeFolders'
import { retryWhenServerReturns } from './retryWhenServerReturns'
import { trackFolderUpload } from './unfinishedFolders'

interface DirectoryUploadProgress {
  done: number
  total: number
  currentName: string
}

interface DirectoryUploadOptions {
  /** The folder in which the new one is created. By default it is the top level of the drive. */
  parentFolderId?: string | null
  uploads?: MediaUploads
  onProgress?: (progress: DirectoryUploadProgress) => void
}

export interface FailedFile {
  name: string
  reason: string
  /** The name of the target folder, if it was deleted during the upload. */
  deletedFolder?: string
}

export interface DirectoryUploadResult {
  rootFolderId: string
  rootName: string
  /** Number of files, including the failed ones. */
  fileCount: number
  folderCount: number
  /** Size of the uploaded files, in bytes. */
  totalSize: number
  failedFiles: FailedFile[]
  /** Names of subfolders and files that are missing in the drive, because they could not be read or created. */
  skippedFolders: string[]
}

const KINDS: [kind: string, extensions: RegExp][] = [
  ['image', /.\.(jpe?g|png|gif|webp|hei[cf]|bmp|svg|avif)$/i],
  ['audio', /.\.(mp3|wav|m4a|aac|ogg|flac|amr|opus)$/i],
  ['video', /.\.(mp4|mov|m4v|webm|mkv|avi|3gp)$/i],
]

/** Uses the MIME type or, if that is unknown, the file extension. */
export function classifyUploadKind({ name, type }: Pick<File, 'name' | 'type'>): string {
  const isTyped = type && type !== 'application/octet-stream'
  const isKind = ([kind, extensions]: (typeof KINDS)[0]) =>
    isTyped ? type.startsWith(`${kind}/`) : extensions.test(name)
  return KINDS.find(isKind)?.[0] ?? 'file'
}

/** Creates the folder and its subfolders in the drive, then uploads the files one after the other. */
export async function uploadDirectoryTree(
  tree: DirectoryTree,
  { parentFolderId, uploads = createMediaUploads(() => undefined), onProgress }: DirectoryUploadOptions = {},
): Promise<DirectoryUploadResult> {
  const { folders: neighbours } = await driveApi.listFolders(parentFolderId)
  const taken = neighbours.map(({ name }) => name)
  const root = await makeFolder(uniqueFolderName(tree.name, taken), parentFolderId)

  const queue: { source: UploadSource; folderId: string; folderName: string }[] = []
  const skippedFolders: string[] = []
  let folderCount = 1
  const plan = async (folder: DirectoryTree, folderId: string) => {
    skippedFolders.push(...(folder.unread ?? []))
    queue.push(...folder.files.map((source) => ({ source, folderId, folderName: folder.name })))
    for (const child of folder.children) {
      try {
        const { id } = await makeFolder(child.name, folderId)
        folderCount += 1
        await plan(child, id)
      } catch (failure) {
        appLogger.error('[Drive] 目录上传：创建子目录失败，跳过该子树', {
          folder: child.name,
          error: failureText(failure),
        })
        skippedFolders.push(child.name)
      }
    }
  }
  await plan(tree, root.id)

  const failedFiles: DirectoryUploadResult['failedFiles'] = []
  const deletedFolders = new Set<string>()
  let totalSize = 0
  const send = async ({ source, folderId, folderName }: (typeof queue)[0]) => {
    try {
      if (deletedFolders.has(folderId)) throw new FolderDeleted()
      const file = await toUploadFile(source)
      await uploadInto(folderId, file, uploads)
      totalSize += file.size
    } catch (failure) {
      const { name, size } = source
      if (failure instanceof FolderDeleted) {
        deletedFolders.add(folderId)
        failedFiles.push(folderDeletedFailure(folderName, name))
        return
      }
      const details = { file: name, fileSize: size, folderId, error: failureText(failure) }
      appLogger.error('[Drive] 目录上传：单个文件失败', details)
      failedFiles.push({ name, reason: describeUploadFailure(failure, source) })
    }
  }
  await trackFolderUpload({ folderId: root.id, name: root.name, total: queue.length }, async (note) => {
    for (const [done, next] of queue.entries()) {
      onProgress?.({ done, total: queue.length, currentName: next.source.name })
      await send(next)
      note(done + 1 - failedFiles.length)
    }
  })
  onProgress?.({ done: queue.length, total: queue.length, currentName: root.name })
  const { id: rootFolderId, name: rootName } = root
  return { rootFolderId, rootName, fileCount: queue.length, folderCount, totalSize, failedFiles, skippedFolders }
}

/**
 * Ids of files that are known to be uploaded. If a response is lost, the app looks for the file by its name, and
 * ignores these: they are other files with a similar name.
 */
const arrived = new Set<string>()

/** The folder was deleted while its files were being uploaded. */
export class FolderDeleted extends Error {}

export const folderDeletedFailure = (deletedFolder: string, name: string): FailedFile => ({
  name,
  reason: '文件夹已被删除',
  deletedFolder,
})

/** Uploads one file as an image, audio, video or document. `place` is the folder's id, or null for the top level. */
export async function uploadInto(place: string | null, file: File, uploads: MediaUploads): Promise<void> {
  const folderId = place ?? undefined
  const kind = classifyUploadKind(file)
  const begin = Date.now() - CLOCK_TOLERANCE_MS
  const { id, ...stored } = await retryWhenServerReturns<{ id: string; folderId?: unknown; webPage?: unknown }>(
    async () => {
      if (kind === 'image') return uploads.uploadImageOrFile(file, { folderId })
      if (kind === 'audio') return uploads.uploadAudio(file, file.name, { folderId })
      return kind === 'video' ? uploads.uploadVideo(file, { folderId }) : uploads.uploadFile(file, { folderId })
    },
    async () => {
      const isPage = /\.html?$/i.test(file.name)
      const items = isPage
        ? (await driveApi.listWebPages(place)).map(webPageItem)
        : (await driveApi.listAll(1, undefined, place)).items
      const isThis = ({ id, filename, createdAt }: DriveItem) =>
        !arrived.has(id) && stemOf(filename) === stemOf(file.name) && Date.parse(createdAt) >= begin
      return items.find(isThis)
    },
  )
  arrived.add(id)
  // If the folder was deleted meanwhile, the server stores the file at the top level. For web pages this can't be
  // checked, because the response never contains their folder.
  if (!place || stored.folderId === undefined || stored.folderId === place || stored.webPage) return
  await driveApi.deleteItem(id)
  throw new FolderDeleted()
}

/** By how much the clocks of this device and the server may differ. */
const CLOCK_TOLERANCE_MS = 30_000

/**
 * The name without its extension. The extension may be another one on the server, because photos are converted before
 * the upload.
 */
const stemOf = (name: string): string => name.replace(/\.[^.]*$/, '')

const makeFolder = (name: string, parentId?: string | null) =>
  retryWhenServerReturns(
    () => driveApi.createFolder(name, parentId),
    async () => (await driveApi.listFolders(parentId)).folders.find((folder) => folder.name === name),
  )

export function describeUploadFailure(failure: unknown, { size }: Pick<File, 'size'>): string {
  const { name, message = '' } = (failure ?? {}) as Partial<Error>
  if (name === 'NotReadableError' || /not readable|could not be read|无法读取/i.test(message)) return '源文件无法读取'
  if (name === 'UploadNetworkError') return size ? '上传中断' : '空文件无法读取'
  return (
    messageOf(failure, typeof failure === 'string' ? failure : '')
      .trim()
      .slice(0, 20) || '上传失败'
  )
}

/** A text for the user about everything that is missing in the drive; empty if nothing is. */
export function formatFailureSummary({
  failedFiles,
  skippedFolders,
}: Pick<DirectoryUploadResult, 'failedFiles' | 'skippedFolders'>): string {
  const deletedFolders = new Set(failedFiles.flatMap(({ deletedFolder }) => deletedFolder ?? []))
  return [
    ...skippedFolders.map((name) => `「${name}」未能上传`),
    ...[...deletedFolders].map((name) => `「${name}」已被删除`),
    ...failedFiles.filter(({ deletedFolder }) => !deletedFolder).map(({ name, reason }) => `「${name}」${reason}`),
  ].join('、')
}
