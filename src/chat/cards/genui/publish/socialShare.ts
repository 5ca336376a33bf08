import { Capacitor } from '@capacitor/core'
import { Directory } from '@capacitor/filesystem'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { generateUuid } from '@/core/storage/generateUuid'
import { twoDigits } from '@/core/text/twoDigits'
import { encodeUriLastSegment } from '@/media/files/deviceFileNames'
import { isAndroidNative } from '@/media/files/fileActions'
import { downloadRemoteFileToDevice } from '@/media/saving/saveToDevice'
import { UploadApi } from '@/services/UploadApi'
import type { PublishAsset, PublishDraft } from '../catalog/chatPropsSchemas'
import { SOCIAL_PUBLISH_PLATFORM_LABELS, type SocialPlatform } from './socialPlatforms'

const SHARE_FILE_EXTENSIONS: Record<PublishAsset['mimeType'], string> = {
  'image/jpeg': 'jpg',
  'image/png': 'png',
  'image/webp': 'webp',
  'video/mp4': 'mp4',
  'video/quicktime': 'mov',
}
const DAY_MS = 86_400_000
const directory = Directory.Cache

type ShareMode = 'social' | 'legacy' | 'none'

/** Older versions of the phone app support only one platform, or none. */
function socialShareMode(): ShareMode {
  if (!isAndroidNative()) return 'none'
  if (Capacitor.isPluginAvailable('SocialPublishShare')) return 'social'
  return Capacitor.isPluginAvailable('XiaohongshuShare') ? 'legacy' : 'none'
}

/**
 * Passes the files to the app of the platform, or to the system's share sheet if the phone app can't open that app.
 * Returns true if either was opened.
 */
export async function shareDraftMedia(
  { kind, assets }: Pick<PublishDraft, 'kind' | 'assets'>,
  platform: SocialPlatform,
): Promise<boolean> {
  if (platform === 'channels') return false
  const mode = socialShareMode()
  const base = mode === 'legacy' ? 'xiaohongshu-share' : 'publish-share'
  await sweepOldSessions(base)
  const session = generateUuid()
  const folder = `${base}/${session}`
  let isOpened = false
  try {
    await nativePlugins.filesystem.mkdir({ path: folder, directory, recursive: true })
    const files = await downloadAssets(kind === 'video' ? assets.slice(0, 1) : assets, folder)
    const media = { kind, session, names: files.map(({ name }) => name) }
    if (mode === 'social') isOpened = (await nativePlugins.socialPublishShare.shareMedia({ platform, ...media })).opened
    else if (mode === 'legacy' && platform === 'xiaohongshu')
      isOpened = (await nativePlugins.xiaohongshuShare.shareMedia(media)).opened
    else {
      const title = `选择${SOCIAL_PUBLISH_PLATFORM_LABELS[platform]}`
      await nativePlugins.share.share({ dialogTitle: title, title, files: files.map(({ uri }) => uri) })
      isOpened = true
    }
    return isOpened
  } finally {
    if (!isOpened) await removeFolder(folder)
  }
}

async function downloadAssets(assets: readonly PublishAsset[], folder: string) {
  const files: { name: string; uri: string }[] = []
  for (const [at, { id, mimeType }] of assets.entries()) {
    const name = `${twoDigits(at + 1)}.${SHARE_FILE_EXTENSIONS[mimeType]}`
    const path = `${folder}/${name}`
    const { url } = await UploadApi.getFileUrl(id)
    await nativePlugins.filesystem.downloadFile({ url, path, directory })
    const { uri } = await nativePlugins.filesystem.getUri({ path, directory })
    files.push({ name, uri: isAndroidNative() ? encodeUriLastSegment(uri) : uri })
  }
  return files
}

/**
 * Deletes shared files that are older than a day. They can't be deleted at once, because the other app reads them after
 * it has opened.
 */
async function sweepOldSessions(base: string): Promise<void> {
  const folders = await nativePlugins.filesystem.readdir({ path: base, directory }).catch(() => ({ files: [] }))
  const old = folders.files.filter(
    ({ name, type, mtime }) => type === 'directory' && /^[\da-f-]{36}$/.test(name) && mtime < Date.now() - DAY_MS,
  )
  for (const { name } of old) await removeFolder(`${base}/${name}`)
}

const removeFolder = (path: string): Promise<void> =>
  nativePlugins.filesystem.rmdir({ path, directory, recursive: true }).catch(() => undefined)

/** Returns true only if the file is now in the photo library: other apps can't find it anywhere else. */
export async function saveDraftAssetToGallery({ id, filename, mimeType }: PublishAsset): Promise<boolean> {
  const { url } = await UploadApi.getFileUrl(id)
  return (await downloadRemoteFileToDevice(url, filename, { mimeType })) === 'gallery'
}

export async function openSocialApp(platform: SocialPlatform): Promise<boolean> {
  const mode = socialShareMode()
  if (mode === 'social') return (await nativePlugins.socialPublishShare.openApp({ platform })).opened
  if (mode === 'legacy' && platform === 'xiaohongshu') return (await nativePlugins.xiaohongshuShare.openApp()).opened
  return false
}
