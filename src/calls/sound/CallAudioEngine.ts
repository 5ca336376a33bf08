import { appLogger } from '@/core/log/appLogger'
import { failureText } from '@/core/log/networkFailures'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'
import { closeMicrophone, openMicrophone } from '@/media/speechFocus'
import blockProcessor from './blockProcessor.js?url&no-inline'
import { fromServerBytes, levelOf, toServerSamples } from './pcm'

export interface CallVoiceLevels {
  /** The volume, from 0 to 1. */
  microphone: number
  playback: number
}

interface CallAudioCallbacks {
  /** Called with sound at 16,000 samples per second. */
  onPcmChunk: (samples: Int16Array) => void
  onVoiceLevels?: (levels: CallVoiceLevels) => void
  /** The microphone was unplugged, or its permission was withdrawn. `startCapture` may bring it back. */
  onMicrophoneLost?: () => void
}

/** The audio nodes of a call. They are created when the microphone is open. */
interface Graph {
  context: AudioContext
  blocks: AudioWorkletNode
  /** All audible sound passes through this node. */
  playbackGain: GainNode
  analyser: AnalyserNode
  /** For the recording: contains both voices, even if the speaker is off. */
  recDest: MediaStreamAudioDestinationNode
  recMicGain: GainNode
}

/** Without echo cancellation, the assistant would hear its own voice as if the user had spoken. */
const MICROPHONE: MediaTrackConstraints = {
  sampleRate: { ideal: 48_000 },
  channelCount: { ideal: 1 },
  echoCancellation: { ideal: true },
  noiseSuppression: { ideal: true },
  autoGainControl: { ideal: true },
}
const SERVER_RATE = 24_000
/** The assistant's voice starts after this delay. Otherwise it would stop briefly whenever sound arrives a bit late. */
const LEAD_S = 0.05
const LEVELS_EVERY_MS = 60
const RECORDING_TYPES = ['audio/webm;codecs=opus', 'audio/mp4;codecs=mp4a.40.2', 'audio/mp4', 'audio/webm']

const tagged = (message: string): string => `[CallAudioEngine] ${message}`

/** Handles the sound of one call: the microphone, the assistant's voice, and the recording of both. */
export class CallAudioEngine {
  private stream: MediaStream | undefined
  private graph: Graph | undefined
  private volumeTimer: ReturnType<typeof setInterval> | undefined
  private microphoneLevel = 0
  private readonly activeSources = new Set<AudioBufferSourceNode>()
  private nextPlayTime = 0
  private muted = false
  private speakerOn = true
  private disposed = false
  private recorder: MediaRecorder | undefined
  private recChunks: Blob[] = []
  private pendingRecording = false

  constructor(private readonly callbacks: CallAudioCallbacks) {}

  /** Returns false if there is no microphone, or access to it was denied. */
  async startCapture(): Promise<boolean> {
    if (this.disposed) return false
    openMicrophone(this)
    // `mediaDevices` is missing on pages that were loaded without HTTPS.
    if (!(navigator.mediaDevices as MediaDevices | undefined)?.getUserMedia) {
      appLogger.error(tagged('getUserMedia not supported'))
      return false
    }
    if (isNativeApp())
      await nativePlugins.audioSession
        .configureForRecording()
        .catch((failure: unknown) =>
          appLogger.warn(tagged('Failed to configure audio session'), { error: failureText(failure) }),
        )
    try {
      const stream = (this.stream = await navigator.mediaDevices.getUserMedia({ audio: MICROPHONE }))
      if (!this.disposed) {
        if (this.graph) this.listen(this.graph, stream)
        else await this.buildGraph(stream)
      }
      if (!this.disposed) return true
    } catch (failure) {
      appLogger.error(tagged('Failed to start capture'), { error: failureText(failure) })
    }
    // If the call already has its audio nodes, this was an attempt to get the microphone back. The assistant's voice
    // and the recording continue without it.
    if (this.disposed || !this.graph) this.release()
    return false
  }

  private async buildGraph(stream: MediaStream): Promise<void> {
    const context = new AudioContext()
    try {
      // Some browsers don't start the context until the user has touched the page, so the call doesn't wait for it.
      void context.resume().catch(() => undefined)
      await context.audioWorklet.addModule(blockProcessor)
      if (this.disposed) throw new Error('disposed')
      this.graph = this.connect(context)
      this.listen(this.graph, stream)
    } catch (failure) {
      void context.close().catch(() => undefined)
      if (!this.disposed) throw failure
      return
    }
    if (this.pendingRecording) this.startRecording()
    this.startVolumeReporting(this.graph)
  }

  private listen({ context, blocks, recMicGain }: Graph, stream: MediaStream): void {
    const microphone = context.createMediaStreamSource(stream)
    microphone.connect(blocks)
    microphone.connect(recMicGain)
    for (const track of stream.getTracks())
      track.addEventListener('ended', () => !this.disposed && this.callbacks.onMicrophoneLost?.(), { once: true })
  }

  private connect(context: AudioContext): Graph {
    const withGain = (gain: number) => {
      const node = context.createGain()
      node.gain.value = gain
      return node
    }
    const blocks = new AudioWorkletNode(context, 'call-blocks', { channelCount: 1, channelCountMode: 'explicit' })
    blocks.port.onmessage = ({ data }: MessageEvent<Float32Array>) => this.takeBlock(data, context.sampleRate || 48_000)
    // Some browsers only run a node that is connected to the output, so this one is connected with the volume 0.
    blocks.connect(withGain(0)).connect(context.destination)
    const recDest = context.createMediaStreamDestination()
    const recMicGain = withGain(this.muted ? 0 : 1)
    recMicGain.connect(recDest)
    const playbackGain = withGain(this.speakerOn ? 1 : 0)
    const analyser = context.createAnalyser()
    analyser.fftSize = 2048
    playbackGain.connect(analyser).connect(context.destination)
    return { context, blocks, playbackGain, analyser, recDest, recMicGain }
  }

  private takeBlock(block: Float32Array, rate: number): void {
    if (this.muted || this.disposed) return
    if (this.callbacks.onVoiceLevels) this.microphoneLevel = levelOf(block)
    this.callbacks.onPcmChunk(toServerSamples(block, rate))
  }

  private startVolumeReporting({ context, analyser }: Graph): void {
    const { onVoiceLevels } = this.callbacks
    if (!onVoiceLevels) return
    const samples = new Float32Array(analyser.fftSize)
    this.volumeTimer = setInterval(() => {
      const isRunning = context.state === 'running'
      if (!isRunning) this.microphoneLevel = 0
      analyser.getFloatTimeDomainData(samples)
      onVoiceLevels({ microphone: this.microphoneLevel, playback: isRunning ? levelOf(samples) : 0 })
    }, LEVELS_EVERY_MS)
  }

  /** Plays one frame of the assistant's voice right after the previous one. */
  playOutputPcm(bytes: ArrayBuffer): void {
    const samples = fromServerBytes(bytes)
    if (!this.graph || !samples.length) return
    const { context, playbackGain, recDest } = this.graph
    const buffer = context.createBuffer(1, samples.length, SERVER_RATE)
    buffer.copyToChannel(samples, 0)
    const earliest = context.currentTime + LEAD_S
    if (this.nextPlayTime < earliest) this.nextPlayTime = earliest
    const source = context.createBufferSource()
    source.buffer = buffer
    source.connect(playbackGain)
    source.connect(recDest)
    source.onended = () => {
      source.disconnect()
      this.activeSources.delete(source)
    }
    this.activeSources.add(source)
    source.start(this.nextPlayTime)
    this.nextPlayTime += buffer.duration
  }

  /** While muted, nothing is sent, and the recording only contains the assistant's voice. */
  setMuted(muted: boolean): void {
    this.muted = muted
    if (muted) this.microphoneLevel = 0
    if (this.graph) this.graph.recMicGain.gain.value = muted ? 0 : 1
  }

  setSpeakerOn(speakerOn: boolean): void {
    this.speakerOn = speakerOn
    if (this.graph) this.graph.playbackGain.gain.value = speakerOn ? 1 : 0
  }

  /** Records both voices. If the microphone isn't open yet, the recording starts as soon as it is. */
  startRecording(preferredType?: string): boolean {
    if (this.disposed || this.recorder) return false
    if (!this.graph) {
      this.pendingRecording = true
      return false
    }
    this.pendingRecording = false
    if (typeof MediaRecorder === 'undefined') {
      appLogger.warn(tagged('MediaRecorder 不可用，无法录音'))
      return false
    }
    try {
      const mimeType = [preferredType, ...RECORDING_TYPES].find((type) => type && MediaRecorder.isTypeSupported(type))
      const options = mimeType ? { mimeType, audioBitsPerSecond: 64_000 } : undefined
      const recorder = new MediaRecorder(this.graph.recDest.stream, options)
      recorder.ondataavailable = ({ data }) => {
        if (data.size) this.recChunks.push(data)
      }
      recorder.start()
      this.recorder = recorder
      appLogger.info(tagged('通话录音已开始'), { mimeType })
      return true
    } catch (failure) {
      appLogger.error(tagged('开始录音失败'), { error: failureText(failure) })
      return false
    }
  }

  async stopRecording(): Promise<Blob | undefined> {
    const { recorder } = this
    this.pendingRecording = false
    this.recorder = undefined
    if (!recorder || recorder.state === 'inactive') return undefined
    try {
      await new Promise((resolve) => {
        recorder.onstop = resolve
        recorder.stop()
      })
    } catch {
      return undefined
    }
    const recording = new Blob(this.recChunks.splice(0), { type: recorder.mimeType || 'audio/webm' })
    appLogger.info(tagged('通话录音已结束'), { size: recording.size, type: recording.type })
    return recording.size ? recording : undefined
  }

  /** Releases all resources. A recording has to be stopped before. */
  dispose(): void {
    if (this.disposed) return
    this.disposed = true
    this.release()
    void this.restoreAudio()
  }

  /** Lets other sounds of the app continue. */
  private async restoreAudio(): Promise<void> {
    if (isNativeApp())
      await nativePlugins.audioSession
        .configureForPlayback()
        .catch((failure: unknown) =>
          appLogger.warn(tagged('Failed to restore audio session'), { error: failureText(failure) }),
        )
    closeMicrophone(this)
  }

  private release(): void {
    clearInterval(this.volumeTimer)
    this.stream?.getTracks().forEach((track) => track.stop())
    this.stream = undefined
    for (const source of this.activeSources) {
      source.onended = null
      source.stop()
      source.disconnect()
    }
    this.activeSources.clear()
    if (this.graph) {
      this.graph.blocks.port.onmessage = null
      void this.graph.context.close().catch(() => undefined)
    }
    this.graph = undefined
    this.recorder = undefined
    this.recChunks = []
  }
}
