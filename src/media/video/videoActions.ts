import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { downloadDriveFile } from '@/media/saving/downloadDriveFile'
import { saveDecryptedFile, type SaveTarget } from '@/media/saving/saveToDevice'
import { AiApi, type ExtractedAudio } from '@/services/AiApi'
import { UploadApi } from '@/services/UploadApi'
import type { VideoFile } from './VideoDetailsSheet'
import { videoNameFromUrl } from './videoFileNames'

const SAVED: Record<SaveTarget, string> = {
  browser: '视频已下载',
  gallery: '视频已保存到相册',
  documents: '视频已保存到本地',
}

/** Saves a video and tells the user the result. For a private video, `src` is its decrypted copy. */
export async function downloadVideo(src: string, file: VideoFile, isPrivate: boolean): Promise<void> {
  const filename = file.filename || videoNameFromUrl(src)
  try {
    const target = isPrivate
      ? await savePrivateVideo(src, filename)
      : await downloadDriveFile({ id: file.fileId, url: src, filename, isVault: false, fallbackExtension: 'mp4' })
    toast.success(SAVED[target])
  } catch (failure) {
    appLogger.error('[FullscreenVideoPlayer] 下载视频失败', { error: failureText(failure) })
    toast.error('下载失败，请重试')
  }
}

async function savePrivateVideo(src: string, filename: string): Promise<SaveTarget> {
  const answer = await fetch(src)
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
  const bytes = await answer.blob()
  return saveDecryptedFile(bytes, filename, bytes.type || 'video/mp4')
}

/** The sound of a video as a separate file. The server creates it when it is first needed. */
export async function extractAudio(fileId: string): Promise<ExtractedAudio> {
  const known = await AiApi.getVideoExtractedAudio(fileId)
  if (known?.url) return known
  await UploadApi.extractAudioFromVideo(fileId)
  const made = await AiApi.getVideoExtractedAudio(fileId)
  if (!made?.url) throw new Error('音频提取结果缺失')
  return made
}
