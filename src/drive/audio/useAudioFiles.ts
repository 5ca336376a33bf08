import { useEffect, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { audioFilesApi, trackOf, type AudioFileRecord } from '@/media/audio/audioFilesApi'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { getLatestCachedDriveList } from '@/services/driveCache'

const PAGE_SIZE = 30

interface AudioList {
  audios: readonly AudioFileRecord[]
  total: number
  totalPages: number
  /** The last page that came; 0 while only the device's copy is shown. */
  page: number
  isLoading: boolean
  hasFailed: boolean
}

const EMPTY: AudioList = { audios: [], total: 0, totalPages: 0, page: 0, isLoading: true, hasFailed: false }

/** A file that was uploaded meanwhile pushes others onto the next page. */
function joined(known: readonly AudioFileRecord[], added: readonly AudioFileRecord[]): AudioFileRecord[] {
  const ids = new Set(known.map(({ id }) => id))
  return [...known, ...added.filter(({ id }) => !ids.has(id))]
}

type Change = (known: AudioList) => AudioList

/** What a page of the list makes of those before it. */
async function readPage(page: number): Promise<Change> {
  try {
    const { audios, total, totalPages } = await audioFilesApi.listAudios(page, PAGE_SIZE)
    const answer = { total, totalPages, page, isLoading: false, hasFailed: false }
    return (known) => ({ ...answer, audios: page === 1 ? audios : joined(known.audios, audios) })
  } catch (failure) {
    const what = page === 1 ? '加载音频列表失败' : '加载更多音频失败'
    appLogger.error(`[AudioFiles] ${what}`, { error: failureText(failure) })
    return (known) => ({ ...known, isLoading: false, hasFailed: true })
  }
}

/** The device's copy, until the server has answered. */
async function readCopy(): Promise<Change> {
  const seen = await getLatestCachedDriveList<Pick<AudioList, 'audios' | 'total'>>('audios')
  return (known) => (seen && !known.page ? { ...known, audios: seen.audios, total: seen.total } : known)
}

/** The user's sounds, page by page, and what one does with them. */
export function useAudioFiles() {
  const [heard, setList] = useState(EMPTY)
  /** An answer that was on its way while they were deleted still has them. */
  const [gone, setGone] = useState<readonly string[]>([])
  const left = heard.audios.filter(({ id }) => !gone.includes(id))
  const list = { ...heard, audios: left, total: heard.total - heard.audios.length + left.length }
  const [deletingId, setDeletingId] = useState<string>()
  useEffect(() => {
    void readCopy().then(setList)
    void readPage(1).then(setList)
  }, [])
  const loadNext = () => {
    if (list.isLoading) return
    setList({ ...list, isLoading: true })
    void readPage(list.page + 1).then(setList)
  }

  const play = (index: number) => {
    const { current, toggle, loadSource } = useAudioPlayerStore.getState()
    const tracks = list.audios.map(trackOf)
    const track = tracks[index]!
    if (current?.id === track.id) toggle()
    else loadSource(track, tracks, index, true)
  }
  /** False when it is still there. */
  const remove = async (id: string): Promise<boolean> => {
    if (deletingId) return false
    setDeletingId(id)
    try {
      await audioFilesApi.deleteAudio(id)
    } catch (failure) {
      appLogger.error('[AudioFiles] 删除音频失败', { id, error: failureText(failure) })
      return false
    } finally {
      setDeletingId(undefined)
    }
    const { current, stop } = useAudioPlayerStore.getState()
    if (current?.id === id) stop()
    setGone((known) => [...known, id])
    setList((known) => ({
      ...known,
      audios: known.audios.filter((audio) => audio.id !== id),
      total: Math.max(0, known.total - 1),
    }))
    appLogger.info('[AudioFiles] 删除音频成功', { id })
    return true
  }
  const hasMore = list.page < list.totalPages
  // The device's copy of a list keeps the count that it came with.
  const total = list.page && !hasMore ? list.audios.length : list.total
  return { ...list, total, hasMore, deletingId, loadNext, play, remove }
}
