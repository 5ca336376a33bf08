import { useState } from 'react'
import { toast } from 'sonner'
import { outcomeText } from '@/core/http/UnknownOutcome'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { PagedListConfig } from '@/localdata/queryCache/PagedList'
import { useLocalFirstPagedList } from '@/localdata/queryCache/useLocalFirstPagedList'
import { audioFilesApi, playlistAround, trackOf, type AudioFileRecord } from '@/media/audio/audioFilesApi'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { driveApi } from '@/services/driveApi'
import { getLatestCachedDriveList } from '@/services/driveCache'

const AUDIO_FILES: PagedListConfig<AudioFileRecord> = {
  domain: 'drive',
  op: 'audio-files',
  pageSize: 30,
  getId: ({ id }) => id,
  fetchPage: async (page, pageSize) => {
    try {
      const { audios, total, totalPages } = await driveApi.listAudios(page, pageSize)
      return { items: audios, total, totalPages }
    } catch (failure) {
      const what = page === 1 ? '加载音频列表失败' : '加载更多音频失败'
      appLogger.error(`[AudioFiles] ${what}`, { error: failureText(failure) })
      throw failure
    }
  },
  // Until the server has responded, this shows the audio list that was cached last, even if it was loaded for another
  // folder or page size. Only one page is cached.
  readCopy: async (page, pageSize) => {
    const seen = page === 1 && (await getLatestCachedDriveList<{ audios: AudioFileRecord[]; total: number }>('audios'))
    if (!seen) return null
    const { audios: items, total } = seen
    return { payload: { items, total, totalPages: Math.ceil(items.length / pageSize) }, savedAt: Date.now() }
  },
}

/** The user's audio files, page by page, with the actions to play and delete them. */
export function useAudioFiles() {
  const list = useLocalFirstPagedList(AUDIO_FILES)
  const [deletingId, setDeletingId] = useState<string>()

  const play = (audio: AudioFileRecord) => {
    const { current, toggle, loadSource } = useAudioPlayerStore.getState()
    if (current?.id === audio.id) return toggle()
    const queue = playlistAround(audio.id, list.items)
    const index = queue.findIndex(({ id }) => id === audio.id)
    loadSource(trackOf(audio), queue, index, true)
  }
  const remove = async (id: string): Promise<void> => {
    if (deletingId) return
    setDeletingId(id)
    try {
      await audioFilesApi.deleteAudio(id)
    } catch (failure) {
      appLogger.error('[AudioFiles] 删除音频失败', { id, error: failureText(failure) })
      toast.error(outcomeText(failure, '删除失败，请重试'))
      return
    } finally {
      setDeletingId(undefined)
    }
    useAudioPlayerStore.getState().remove((track) => track.id === id)
    list.drop([id])
    appLogger.info('[AudioFiles] 删除音频成功', { id })
    toast.success('已删除')
  }
  return { ...list, deletingId, play, remove }
}
