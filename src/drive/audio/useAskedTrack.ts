import { useEffect, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { audioFilesApi, queueAround } from '@/media/audio/audioFilesApi'
import { listPrivateTracks } from '@/media/audio/privateAudio'
import { useAudioPlayerStore, type AudioTrack } from '@/media/audio/useAudioPlayerStore'
import { findAskedTrack, readAskedTrack, type AskedTrack } from './askedTrack'

const LIST_SIZE = 100

async function listAround(asked: Promise<AudioTrack | undefined>, isPrivate: boolean): Promise<AudioTrack[]> {
  try {
    if (isPrivate) return await listPrivateTracks()
    const { audios } = await audioFilesApi.listAudios(1, LIST_SIZE)
    // An address may name a message: only its track tells the file.
    return queueAround((await asked)?.id ?? null, audios)
  } catch (failure) {
    appLogger.error('[AudioPlayer] 加载音频列表失败', { error: failureText(failure) })
    return []
  }
}

/** The track that the player holds already, if it is the one that is meant. */
function heldTrack({ id, fileId }: AskedTrack): AudioTrack | undefined {
  const { current } = useAudioPlayerStore.getState()
  const wanted = fileId ?? id
  return current && (wanted === null || wanted === current.id) ? current : undefined
}

interface Asked {
  /** What the player was given, or held already. */
  trackId?: string
  /** There is none, or it could not be read. */
  failure?: 'gone' | 'unread'
}

/**
 * Hands the track of the page's address to the player, once, with a list to move through. From then on the page
 * follows the player. A track that plays already only gets the list.
 */
export function useAskedTrack(search: string): Asked & { isListLoading: boolean } {
  const [asked, setAsked] = useState<Asked>(() => ({ trackId: heldTrack(readAskedTrack(search))?.id }))
  const [isListLoading, setListLoading] = useState(true)
  useEffect(() => {
    const wish = readAskedTrack(search)
    let isWanted = true
    const bring = async () => {
      const held = heldTrack(wish)
      // A private track keeps the list that it came with: the others must not mix with it.
      const asked = held ? Promise.resolve(held) : findAskedTrack(wish)
      const list = held?.resolveUrl ? undefined : listAround(asked, wish.isPrivate)
      const track = await asked
      if (!isWanted) return
      if (!track) {
        setAsked({ failure: 'gone' })
        return
      }
      const tracks = (await list) ?? []
      if (!isWanted) return
      setListLoading(false)
      const { current, playlist, playlistIndex, loadSource } = useAudioPlayerStore.getState()
      // While the list was on its way, the user has moved on.
      if (held && current?.id !== held.id) return
      const index = tracks.findIndex(({ id }) => id === track.id)
      if (held && !tracks.length) loadSource(held, playlist, playlistIndex, wish.autoPlay)
      else loadSource(track, tracks, index, wish.autoPlay)
      setAsked({ trackId: track.id })
    }
    bring().catch(() => isWanted && setAsked({ failure: 'unread' }))
    return () => {
      isWanted = false
    }
  }, [search])
  return { ...asked, isListLoading }
}
