import { useEffect, useState } from 'react'
import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { messageOf } from '@/core/text/messageOf'
import { audioFilesApi, playlistAround } from '@/media/audio/audioFilesApi'
import { listPrivateTracks } from '@/media/audio/privateAudio'
import { useAudioPlayerStore, type AudioTrack } from '@/media/audio/useAudioPlayerStore'
import { findAskedTrack, readAskedTrack, type AskedTrack } from './askedTrack'

const LIST_SIZE = 100

async function listAround(asked: Promise<AudioTrack | undefined>, isPrivate: boolean): Promise<AudioTrack[]> {
  try {
    if (isPrivate) return await listPrivateTracks()
    const { audios } = await audioFilesApi.listAudios(1, LIST_SIZE)
    // Waits for the track, because the playlist needs the id of its file. The URL may contain a message id instead.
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
  /** The id of the requested track. Undefined until the track is in the player. */
  trackId?: string
  /** `gone`: the track doesn't exist. `unread`: it could not be loaded. */
  failure?: 'gone' | 'unread'
  /** Why the track could not be loaded, for example because the private space is locked. */
  reason?: string
}

/**
 * When the page's URL asks for a track, the player gets this track and a playlist. Afterwards the page shows whatever
 * the player plays. If the player already has the track, it only gets the playlist.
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
      // If the player already has a private track, its playlist of private files is kept. The URL doesn't always
      // say that the track is private, so a list loaded here could contain the files outside the private space instead.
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
    bring().catch((failure: unknown) => isWanted && setAsked({ failure: 'unread', reason: messageOf(failure, '') }))
    return () => {
      isWanted = false
    }
  }, [search])
  return { ...asked, isListLoading }
}
