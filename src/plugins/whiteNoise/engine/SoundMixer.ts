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
   * Phones silence bare audio graphs in the background and with the mute switch. What an element plays goes on, and
   * follows the headphones.
   */
  element: HTMLAudioElement
}

/** So long a change of volume takes, in seconds: at once to the ear, and without a click. */
const SMOOTH = 0.02
const RESUME_MS = 1500

/**
 * Plays any number of sounds round and round, each with a volume of its own. An audio element for each would pause for
 * a hundredth of a second at every turn, and on iPhones its volume can't be changed.
 */
export class SoundMixer {
  private output: Output | undefined
  private readonly voices = new Map<string, Voice>()
  /** As they came over the network: decoded they are ten times as large. */
  private readonly files = new Map<string, Promise<ArrayBuffer>>()

  /** `onSilence` is called when the browser would not play, or no sound could be loaded. */
  constructor(private readonly onSilence: () => void) {}

  /** What is heard now; empty after `pause`. */
  get playing(): HTMLAudioElement | undefined {
    const element = this.output?.element
    return element && !element.paused ? element : undefined
  }

  /** To be called within the tap that asks for the sound, or the browser refuses. */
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

  /** What stays selected goes on from here; the others are let go. */
  pause(selected: ReadonlySet<string>): void {
    this.keepOnly(selected)
    this.forgetFailed()
    this.output?.element.pause()
    void this.output?.context.suspend()
  }

  /** What could not be loaded is tried again at the next `play`. */
  forgetFailed(): void {
    for (const [id, { hasFailed }] of this.voices) if (hasFailed) this.remove(id)
  }

  /** Some web views have no audio graph, or no more of them. */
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
      // Without a tap some browsers never answer.
      await Promise.race([resumed, new Promise((resolve) => setTimeout(resolve, RESUME_MS))])
      if (element.paused || context.state === 'running') return
      throw new Error(`AudioContext ${context.state}`)
    } catch (failure) {
      // A pause that came first has had its way.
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
      // Decoding takes the bytes away.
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
