import { useAudioPlayerStore } from './useAudioPlayerStore'

/** Lets the assistant control the audio player. Returns what was done, in words for the user. */
export function controlAudio({ action }: Record<string, unknown>): string | undefined {
  const { current, isPlaying, playlist, playlistIndex, toggle, stop, playAtIndex, playNext, playPrev } =
    useAudioPlayerStore.getState()
  if (!current) return '当前设备没有正在使用的播放器'
  switch (action) {
    case 'pause':
      if (isPlaying) toggle()
      return '已暂停播放'
    case 'resume':
      if (!isPlaying) toggle()
      return '已请求继续播放'
    case 'stop':
      stop()
      return '已停止播放'
    case 'next':
    case 'previous':
      if (playlist.length < 2) return '播放列表里只有一首'
      // The current track, such as a rain sound, is not in the playlist. So the playlist starts with its first track.
      if (playlistIndex < 0) playAtIndex(0)
      else if (action === 'next') playNext()
      else playPrev()
      return '已切换曲目'
    default:
      return undefined
  }
}
