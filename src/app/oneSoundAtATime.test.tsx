import { cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react'
import { CallRecordingPlayer } from '@/calls/records/CallRecordingPlayer'
import { VoicePlayer } from '@/chat/engine/playback/VoicePlayer'
import { readAloud } from '@/chat/readAloud/readAloud'
import { PageActivityProvider } from '@/core/activity/PageActivity'
import { InlineAudioPlayer } from '@/media/audio/InlineAudioPlayer'
import { useAudioPlayerStore } from '@/media/audio/useAudioPlayerStore'
import { closeMicrophone, openMicrophone } from '@/media/speechFocus'
import { InlineVideoPlayer } from '@/media/video/InlineVideoPlayer'
import { watchPageMedia } from '@/media/watchMediaElements'
import { useWhiteNoiseEngine } from '@/plugins/whiteNoise/engine/whiteNoiseEngine'
import { useWhiteNoiseStore } from '@/plugins/whiteNoise/useWhiteNoiseStore'
import { playRingtone } from '@/records/planning/focus/alarm/playRingtone'
import { VoiceGuide } from '@/wellbeing/mindfulness/voice/VoiceGuide'
import { CourseMusic } from '@/wellbeing/workouts/player/CourseMusic'

/** The media elements that are playing. Every sound of the app comes from one of them. */
const heard = new Set<HTMLMediaElement>()
const settled = () => new Promise((resolve) => setTimeout(resolve, 5))
const node = () => ({
  gain: { setTargetAtTime: () => undefined },
  connect: () => undefined,
  disconnect: () => undefined,
})

beforeAll(watchPageMedia)
beforeEach(() => {
  const media = HTMLMediaElement.prototype
  vi.spyOn(media, 'load').mockImplementation(function (this: HTMLMediaElement) {
    if (this.getAttribute('src')) queueMicrotask(() => this.dispatchEvent(new Event('loadedmetadata')))
  })
  vi.spyOn(media, 'paused', 'get').mockImplementation(function (this: HTMLMediaElement) {
    return !heard.has(this)
  })
  vi.spyOn(media, 'play').mockImplementation(async function (this: HTMLMediaElement) {
    heard.add(this)
    this.dispatchEvent(new Event('play'))
  })
  vi.spyOn(media, 'pause').mockImplementation(function (this: HTMLMediaElement) {
    if (heard.delete(this)) this.dispatchEvent(new Event('pause'))
  })
  vi.stubGlobal('fetch', async () => Response.json({ audioBase64: btoa('a') }))
  vi.stubGlobal(
    'AudioContext',
    class {
      state = 'running'
      resume = async () => undefined
      suspend = async () => undefined
      createGain = node
      createBufferSource = () => ({ ...node(), start: () => undefined, stop: () => undefined })
      createMediaStreamDestination = () => ({ stream: null })
      decodeAudioData = async () => undefined
    },
  )
  renderHook(useWhiteNoiseEngine)
})

const press = (label: string) => fireEvent.click(screen.getAllByLabelText(label)[0]!)
const SOUNDS: Record<string, () => unknown> = {
  'a card': () => {
    render(<CallRecordingPlayer audioUrl="call.mp3" callSeconds={9} />)
    press('播放录音')
  },
  'a recording in a text': () => {
    render(<InlineAudioPlayer src="text.mp3" label="雨" />)
    press('播放音频：雨')
  },
  'a video': () => {
    render(<InlineVideoPlayer src="sea.mp4" />)
    press('播放')
  },
  'a song': () => useAudioPlayerStore.getState().loadSource({ id: 's', url: 's.mp3', filename: 's' }, [], -1, true),
  'a reading': () => readAloud.start('m', '早上好'),
  'a voice message': () => {
    const player = new VoicePlayer()
    player.mount()
    player.toggle('v', 'v.mp3', { shouldFade: false })
  },
  guidance: () => new VoiceGuide().speakCue('start'),
  'the alarm of a countdown': () => playRingtone('calmElegant', () => undefined),
  'white noise': () => useWhiteNoiseStore.getState().play(),
  'music of a course': () => new CourseMusic().play('course.mp3'),
}
const NAMES = Object.keys(SOUNDS)
const BELOW = ['a song', 'white noise', 'music of a course']
const ABOVE = ['guidance', 'the alarm of a countdown']

const begin = async (name: string) => {
  const before = new Set(heard)
  void SOUNDS[name]!()
  await settled()
  return [...heard].filter((element) => !before.has(element))
}
const endAll = async () => {
  cleanup()
  readAloud.stop()
  useAudioPlayerStore.getState().stop()
  useWhiteNoiseStore.getState().stop()
  for (const element of heard) element.pause()
  await settled()
}
afterEach(endAll)

test.each(NAMES)(
  '%s and any other sound: only the later one is heard, except for music during guidance',
  async (first) => {
    for (const second of NAMES.filter((name) => name !== first)) {
      const [element] = await begin(first)
      const began = await begin(second)
      const goesOn = element && heard.has(element)
      const pair = [first, second]
      const goTogether =
        pair.some((name) => ABOVE.includes(name)) && pair.every((name) => [...ABOVE, ...BELOW].includes(name))
      expect([second, began.length, goesOn]).toEqual([second, 1, goTogether])
      await endAll()
    }
  },
)

test('while the microphone is open, no sound plays or starts; afterwards a song and white noise continue', async () => {
  for (const name of NAMES) {
    await begin(name)
    openMicrophone(SOUNDS)
    expect([name, heard.size]).toEqual([name, 0])
    await begin(name)
    expect([name, heard.size]).toEqual([name, 0])
    closeMicrophone(SOUNDS)
    await settled()
    expect([name, heard.size]).toEqual([name, name === 'a song' || name === 'white noise' ? 1 : 0])
    await endAll()
  }
})

test('media in a page pauses when the user leaves the page, as its controls are gone', async () => {
  const page = (isActive: boolean) => (
    <PageActivityProvider active={isActive}>
      <InlineAudioPlayer src="text.mp3" label="雨" />
      <CallRecordingPlayer audioUrl="call.mp3" callSeconds={9} />
      <InlineVideoPlayer src="sea.mp4" />
    </PageActivityProvider>
  )
  const view = render(page(true))
  for (const label of ['播放音频：雨', '播放录音', '播放']) {
    press(label)
    expect([label, heard.size]).toEqual([label, 1])
    view.rerender(page(false))
    expect([label, heard.size]).toEqual([label, 0])
    view.rerender(page(true))
  }
})
