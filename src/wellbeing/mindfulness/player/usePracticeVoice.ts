import { useEffect, useRef } from 'react'
import { setBackgroundPlaybackActive, updateNowPlaying } from '@/media/audio/backgroundPlayback'
import type { RunStatus } from '../run/PracticeRun'
import { useVoiceGuidance } from '../voice/useVoiceGuidance'
import { startVoiceKeepAlive, stopVoiceKeepAlive } from '../voice/voiceKeepAlive'

interface SpokenLine {
  /** A line with a new id is spoken even if its text is the same. */
  id: string
  text: string
  url?: string
}

interface PracticeVoice {
  /** The name of this player for `setBackgroundPlaybackActive`. */
  owner: 'breathing' | 'meditation'
  status: RunStatus
  isOn: boolean
  line: SpokenLine | undefined
  /** URLs of recordings that are needed next, so that they can be preloaded. */
  ahead: readonly (string | undefined)[]
}

/** Speaks each line of an exercise once, when its time has come. */
export function usePracticeVoice({ owner, status, isOn, line, ahead }: PracticeVoice): void {
  const voice = useVoiceGuidance()
  const isSpeaking = isOn && status === 'running'
  useEffect(() => {
    if (!isSpeaking) return
    startVoiceKeepAlive()
    void setBackgroundPlaybackActive(true, owner)
    void updateNowPlaying({ playing: true, title: '放松播放中', route: '/mindfulness' })
    return () => {
      stopVoiceKeepAlive()
      void setBackgroundPlaybackActive(false, owner)
    }
  }, [isSpeaking, owner])

  // A pause doesn't interrupt the current line.
  const isSilent = !isOn || status === 'idle' || status === 'completed'
  useEffect(() => {
    if (isSilent) voice.cancel()
  }, [isSilent, voice])

  const said = useRef<string>(undefined)
  useEffect(() => {
    if (status === 'idle' || status === 'completed') said.current = undefined
    if (!isSpeaking || !line || said.current === line.id) return
    said.current = line.id
    void voice.speak(line.text, line.url)
    ahead.forEach(voice.prefetchUrl)
  })
}
