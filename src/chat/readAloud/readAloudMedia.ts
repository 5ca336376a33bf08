import { appLogger } from '@/core/log/appLogger'
import { onMediaCommand, setBackgroundPlaybackActive, updateNowPlaying } from '@/media/audio/backgroundPlayback'

/** Shows the reading in the media controls of the system: lock screen, headset and media notification. */

const TITLE = '语音朗读'
const OWNER = 'chat-read-aloud'

interface Reading {
  messageId: string
  preview: string
  sourceUrl: string
}

export function showReadingInSystem({ messageId, preview, sourceUrl }: Reading, isPlaying: boolean): void {
  void setBackgroundPlaybackActive(true, OWNER)
  const page = new URL(sourceUrl, window.location.origin)
  page.searchParams.set('messageId', messageId)
  const route = page.pathname + page.search + page.hash
  void updateNowPlaying({ playing: isPlaying, title: TITLE, artist: preview, route })
  withMediaSession('同步媒体会话失败', (session) => {
    if (typeof MediaMetadata !== 'undefined') session.metadata = new MediaMetadata({ title: TITLE, artist: preview })
    session.playbackState = isPlaying ? 'playing' : 'paused'
  })
}

export function clearReadingInSystem(): void {
  void setBackgroundPlaybackActive(false, OWNER)
  withMediaSession('同步媒体会话失败', (session) => {
    session.playbackState = 'none'
    session.metadata = null
  })
}

export function registerSystemControls({ play, pause, stop }: Record<'play' | 'pause' | 'stop', () => void>): void {
  onMediaCommand((command) => {
    if (command === 'play') play()
    else if (command === 'pause') pause()
  })
  withMediaSession('注册媒体会话控制失败', (session) => {
    session.setActionHandler('play', play)
    session.setActionHandler('pause', pause)
    session.setActionHandler('stop', stop)
  })
}

/** Ignores errors of the Media Session API, because reading aloud works without it. */
function withMediaSession(failed: string, act: (session: MediaSession) => void): void {
  if (!('mediaSession' in navigator)) return
  try {
    act(navigator.mediaSession)
  } catch (failure) {
    appLogger.warn(`[ReadAloud] ${failed}`, { error: String(failure) })
  }
}
