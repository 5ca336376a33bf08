import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import type { WhiteNoiseSound } from '../sounds/catalogue'

interface Voice {
  gain: GainNode
  source?: AudioBufferSourceNode
  hasFailed?: true
}

interface Output {
  context: AudioContext
  destination: MediaStreamAudioDestinationNode
  /**
   * Plays the output of the audio graph. Phones would mute the graph itself in the background and when the mute switch
   * is on. An audio element keeps playing, and also follows a change to headphones.
   */
  element: HTMLAudioElement
}

/** The duration of a volume change in seconds. A sudden change would make a clicking noise. */
const SMOOTH = 0.02
const RESUME_MS = 1500

/**
 * Plays any number of sounds in a loop, each with its own volume. With one audio element for each sound there would be
 * a short gap at every repetition, and iPhones would ignore the volume.
 */
export class SoundMixer {
  private output: Output | undefined
  private readonly voices = new Map<string, Voice>()
  /** The undecoded files, because decoded audio needs ten times the memory. */
  private readonly files = new Map<string, Promise<ArrayBuffer>>()

  /** `onSilence` is called if the browser refuses to play, or if none of the sounds could be loaded. */
  constructor(private readonly onSilence: () => void) {}

  /** The element that is playing. Undefined after `pause`. */
  get playing(): HTMLAudioElement | undefined {
    const element = this.output?.element
    return element && !element.paused ? element : undefined
  }

  /** Call this in the event handler of a tap, otherwise the browser refuses to play. */
  play(levels: ReadonlyMap<WhiteNoiseSound, number>): void {
    const output = this.open()
    if (!output) return
    this.keepOnly(new Set([...levels.keys()].map(({ id }) => id)))
    for (const [sound, level] of levels) {
      const voice = this.voices.get(sound.id) ?? this.add(sound, output)
      voice.gain.gain.setTargetAtTime(level, output.context.currentTime, SMOOTH)
    }
    if (levels.size && output.element.paused) void this.start(output)
  }

  /** At the next `play`, selected sounds continue where they were paused. The others are removed. */
  pause(selected: ReadonlySet<string>): void {
    this.keepOnly(selected)
    this.forgetFailed()
    this.output?.element.pause()
    void this.output?.context.suspend()
  }

  /** Lets the next `play` load the failed sounds again. */
  forgetFailed(): void {
    for (const [id, { hasFailed }] of this.voices) if (hasFailed) this.remove(id)
  }

  /** Returns undefined if the web view doesn't support audio graphs, or allows no more of them. */
  private open(): Output | undefined {
    try {
      return (this.output ??= createOutput())
    } catch (failure) {
      appLogger.warn('[WhiteNoise] 播放失败', { error: failureText(failure) })
      this.onSilence()
      return undefined
    }
  }

  private async start({ context, element }: Output): Promise<void> {
    try {
      const resumed = context.resume()
      await element.play()
      // Without a tap `resume` never settles in some browsers, so a timeout is needed.
      await Promise.race([resumed, new Promise((resolve) => setTimeout(resolve, RESUME_MS))])
      if (element.paused || context.state === 'running') return
      throw new Error(`AudioContext ${context.state}`)
    } catch (failure) {
      // The user paused before playback had started, which is no error.
      if ((failure as Error).name === 'AbortError') return
      appLogger.warn('[WhiteNoise] 播放失败', { error: failureText(failure) })
      this.onSilence()
    }
  }

  private add(sound: WhiteNoiseSound, { context, destination }: Output): Voice {
    const gain = context.createGain()
    gain.gain.value = 0
    gain.connect(destination)
    const voice: Voice = { gain }
    this.voices.set(sound.id, voice)
    void this.load(sound, context, voice)
    return voice
  }

  private async load({ id, src }: WhiteNoiseSound, context: AudioContext, voice: Voice): Promise<void> {
    try {
      const file = await this.fetchOnce(id, src)
      // Decoding empties the buffer, so a copy is decoded.
      const buffer = await context.decodeAudioData(file.slice(0))
      if (this.voices.get(id) !== voice) return
      voice.source = context.createBufferSource()
      voice.source.buffer = buffer
      voice.source.loop = true
      voice.source.connect(voice.gain)
      voice.source.start()
    } catch (failure) {
      this.files.delete(id)
      appLogger.warn('[WhiteNoise] 播放失败', { id, src, error: failureText(failure) })
      voice.hasFailed = true
      if (this.voices.get(id) === voice && [...this.voices.values()].every(({ hasFailed }) => hasFailed))
        this.onSilence()
    }
  }

  private fetchOnce(id: string, src: string): Promise<ArrayBuffer> {
    const known = this.files.get(id)
    if (known) return known
    const file = fetch(src).then((answer) => {
      if (!answer.ok) throw new Error(`HTTP ${answer.status}`)
      return answer.arrayBuffer()
    })
    this.files.set(id, file)
    return file
  }

  private keepOnly(ids: ReadonlySet<string>): void {
    for (const id of this.voices.keys()) if (!ids.has(id)) this.remove(id)
  }

  private remove(id: string): void {
    const voice = this.voices.get(id)
    this.voices.delete(id)
    voice?.source?.stop()
    voice?.gain.disconnect()
  }
}

function createOutput(): Output {
  const context = new AudioContext()
  const destination = context.createMediaStreamDestination()
  const element = new Audio()
  element.srcObject = destination.stream
  return { context, destination, element }
}
