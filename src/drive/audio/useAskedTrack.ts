import { useEffect, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { audioFilesApi, playlistAround } from '@/media/audio/audioFilesApi'
import { listPrivateTracks } from '@/media/audio/privateAudio'
import { useAudioPlayerStore, type AudioTrack } from '@/media/audio/useAudioPlayerStore'
import { findAskedTrack, readAskedTrack, type AskedTrack } from './askedTrack'

const LIST_SIZE = 100

async function listAround(asked: Promise<AudioTrack | undefined>, isPrivate: boolean): Promise<AudioTrack[]> {
  try {
    if (isPrivate) return await listPrivateTracks()
    const { audios } = await audioFilesApi.listAudios(1, LIST_SIZE)
    // The URL may contain a message id. The file's id is only known from the loaded track.
    return playlistAround((await asked)?.id ?? null, audios)
  } catch (failure) {
    appLogger.error('[AudioPlayer] 加载音频列表失败', { error: failureText(failure) })
    return []
  }
}

/** The player's current track, if it is the requested one. */
function matchingCurrentTrack({ id, fileId }: AskedTrack): AudioTrack | undefined {
  const { current } = useAudioPlayerStore.getState()
  const wanted = fileId ?? id
  return current && (wanted === null || wanted === current.id) ? current : undefined
}

interface Asked {
  /** Id of the track that the player was given or already had. */
  trackId?: string
  /** `gone`: the track doesn't exist. `unread`: it could not be loaded. */
  failure?: 'gone' | 'unread'
}

/**
 * Loads the track of the page's URL into the player, once, together with a playlist. From then on the page follows the
 * player. If the player already has the track, it only gets the playlist.
 */
export function useAskedTrack(search: string): Asked & { isListLoading: boolean } {
  const [asked, setAsked] = useState<Asked>(() => ({ trackId: matchingCurrentTrack(readAskedTrack(search))?.id }))
  const [isListLoading, setListLoading] = useState(true)
  useEffect(() => {
    const wish = readAskedTrack(search)
    let isWanted = true
    const bring = async () => {
      const held = matchingCurrentTrack(wish)
      const asked = held ? Promise.resolve(held) : findAskedTrack(wish)
      // If the player already has a private track, it keeps its playlist of private files. The URL may lack the mark for
      // private files, and then the list loaded here would contain the other ones.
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
      // If the user has switched to another track while the list was loading, that one continues.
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
