/*
 * Connects `useWhiteNoiseStore` with the audio output and the phone's media controls. Taps, media
 * commands and playback failures change the store, and `sync` then derives from it what the mixer
 * plays and what the phone shows.
 */
import { useEffect } from 'react'
import { whenServerReturns } from '@/core/link/whenServerReturns'
import { onAudioRouteChange, rerouteAudioElement } from '@/media/audio/audioRoute'
import { onMediaCommand, setBackgroundPlaybackActive, updateNowPlaying } from '@/media/audio/backgroundPlayback'
import { beginSound, registerSound, type Sound } from '@/media/speechFocus'
import { playingText } from '../sounds/mixes'
import { selectedSounds, useWhiteNoiseStore, WHITE_NOISE_ROUTE } from '../useWhiteNoiseStore'
import { SoundMixer } from './SoundMixer'

const OWNER = 'white-noise'
/**
 * Kept outside React, because all components that use the hook share one engine, which keeps
 * running when they unmount.
 */
let hasStarted = false

/**
 * From the first call on, plays and pauses the sounds when `useWhiteNoiseStore` changes, and updates the phone's media
 * controls. Later calls do nothing.
 */
function startWhiteNoiseEngine(): void {
  if (hasStarted) return
  hasStarted = true
  const store = useWhiteNoiseStore
  const mixer = new SoundMixer(() => store.getState().isPlaying && store.setState({ isPlaying: false }))
  let wasLive = false
  let told = ''
  // Silences the mixer but leaves `isPlaying` as it is, so the sound returns by itself on
  // `resume`.
  let isSuspended = false

  // A sound at 0.5 with a global volume of 0.8 plays at 0.4. While a session is paused its
  // selected sounds are kept, but without a session the empty set removes them all.
  const sync = () => {
    const { isPlaying, sessionActive, sounds, globalVolume } = store.getState()
    const selected = selectedSounds(sounds)
    if (isPlaying && !isSuspended)
      mixer.play(new Map(selected.map((sound) => [sound, sounds[sound.id]!.volume * globalVolume])))
    else mixer.pause(new Set(sessionActive ? selected.map(({ id }) => id) : []))

    const isLive = isPlaying || sessionActive
    if (isLive !== wasLive) void setBackgroundPlaybackActive(isLive, OWNER)
    wasLive = isLive
    const artist = playingText(selected)
    // A volume change leaves this text the same, so the media controls are not updated for it.
    const news = isLive ? `${isPlaying ? 'play' : 'pause'}|白噪音|${artist}` : ''
    if (news && news !== told)
      void updateNowPlaying({
        playing: isPlaying,
        title: '白噪音',
        ...(artist && { artist }),
        route: WHITE_NOISE_ROUTE,
      })
    told = news
  }
  const suspend = (isNow: boolean) => () => {
    isSuspended = isNow
    sync()
  }
  const sound: Sound = {
    role: 'background',
    pause: () => store.getState().isPlaying && store.setState({ isPlaying: false }),
    suspend: suspend(true),
    resume: suspend(false),
  }
  registerSound(sound)
  store.subscribe((now, before) => {
    if (now.isPlaying && !before.isPlaying) beginSound(sound)
    sync()
  })
  // Sounds that failed to load while offline are loaded now.
  whenServerReturns(() => {
    mixer.forgetFailed()
    sync()
  })
  onMediaCommand((command) => {
    const { sessionActive, isPlaying, togglePlay } = store.getState()
    // There is only a toggle, so a command that matches the current state is ignored. Otherwise
    // "play" would pause a sound that is already playing.
    if (sessionActive && command === (isPlaying ? 'pause' : 'play')) togglePlay()
  })
  onAudioRouteChange(() => mixer.playing && void rerouteAudioElement(mixer.playing))
  sync()
}

export const useWhiteNoiseEngine = (): void => useEffect(startWhiteNoiseEngine, [])
