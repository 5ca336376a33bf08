import { apiClient } from '@/core/http/apiClient'
import { shouldUseLocalFallback } from '@/core/http/classifyError'
import { pathSegment } from '@/core/http/pathSegment'
import { networkService } from '@/core/link/networkService'
import { driveApi, type DriveAudio } from '@/services/driveApi'
import { cacheDriveItems, forgetDriveItems, getCachedDriveItem, getLatestCachedDriveList } from '@/services/driveCache'
import { UploadApi } from '@/services/UploadApi'
import type { AudioTrack } from './useAudioPlayerStore'

export type AudioFileRecord = DriveAudio
type AudioPage = Awaited<ReturnType<typeof driveApi.listAudios>>

const isAway = (failure: unknown): boolean => shouldUseLocalFallback(failure) || !networkService.getStatus()

/** The user's uploaded audio files. What was loaded before is also available offline. */
export const audioFilesApi = {
  async listAudios(page = 1, pageSize = 30): Promise<AudioPage> {
    try {
      return await driveApi.listAudios(page, pageSize)
    } catch (failure) {
      const seen = isAway(failure) ? await getLatestCachedDriveList<AudioPage>('audios') : null
      if (seen) return seen
      throw failure
    }
  },

  async getAudioById(id: string): Promise<AudioFileRecord> {
    try {
      const record = await apiClient.get<AudioFileRecord>(`/upload/audios/${pathSegment(id)}`)
      cacheDriveItems('audio', [record])
      return record
    } catch (failure) {
      const seen = isAway(failure) ? await getCachedDriveItem<AudioFileRecord>(id) : null
      if (seen) return seen
      throw failure
    }
  },

  /** Moves the file to the trash. */
  async deleteAudio(id: string): Promise<void> {
    await UploadApi.deleteFile(id)
    await forgetDriveItems([id])
  },
}

/** The server sends null for unknown values; a track has undefined instead. */
export const trackOf = ({ id, url, filename, title, artist, duration, size, loops }: AudioFileRecord): AudioTrack => ({
  id,
  url,
  filename,
  title: title || undefined,
  artist: artist || undefined,
  duration: duration || undefined,
  size: size || undefined,
  loops,
})

/** The playlist for the file `id`: songs are only followed by songs, and voice recordings by voice recordings. */
export function playlistAround(id: string | null, audios: readonly AudioFileRecord[]): AudioTrack[] {
  const isSpoken = ({ purpose }: AudioFileRecord) => purpose === 'recording'
  const wantsSpoken = audios.some((audio) => audio.id === id && isSpoken(audio))
  return audios.filter((audio) => isSpoken(audio) === wantsSpoken).map(trackOf)
}
