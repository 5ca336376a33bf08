import { toast } from 'sonner'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { AudioTrack } from '@/media/audio/useAudioPlayerStore'
import { downloadDriveFile } from '@/media/saving/downloadDriveFile'
import { saveDecryptedFile, type SaveTarget } from '@/media/saving/saveToDevice'

/** Downloads a track and shows the result in a toast. */
export async function downloadTrack(track: AudioTrack): Promise<void> {
  try {
    const target = await (track.resolveUrl ? savePrivateTrack(track, track.resolveUrl) : saveTrack(track))
    toast.success(target === 'browser' ? '音频已下载' : '音频已保存到本地')
  } catch (failure) {
    appLogger.error('[AudioPlayer] 下载音频失败', { error: failureText(failure) })
    toast.error('下载失败，请重试')
  }
}

const saveTrack = ({ id, url, filename }: AudioTrack): Promise<SaveTarget> =>
  downloadDriveFile({ id, url, filename: filename || '音频', isVault: false, fallbackExtension: 'mp3' })

async function savePrivateTrack({ filename }: AudioTrack, resolveUrl: () => Promise<string>): Promise<SaveTarget> {
  const answer = await fetch(await resolveUrl())
  if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
  const bytes = await answer.blob()
  return saveDecryptedFile(bytes, filename || '音频', bytes.type || 'audio/mpeg')
}
