import { createStore } from 'zustand/vanilla'
import { acquireScreenWakeLock, releaseScreenWakeLock } from '@/core/device/wakeLock'
import { appLogger } from '@/core/log/appLogger'
import { nativePlugins } from '@/core/platform/nativePlugins'
import { isNativeApp } from '@/core/platform/platform'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { closeMicrophone, openMicrophone } from '../speechFocus'
import { computeLevelBars, IDLE_LEVELS } from './computeLevelBars'
import {
  findBuiltInMicrophone,
  openMicrophoneStream,
  releaseMicrophoneStream,
  stopWarmMicrophone,
  takeWarmMicrophone,
} from './microphone'

/** One finished recording. Its receiver has to revoke `url`. */
export interface VoiceRecordingResult {
  blob: Blob
  url: string
  /** Whole seconds, at least one. */
  duration: number
}

export type OnRecording = (recording: VoiceRecordingResult | null) => void

export interface VoiceCaptureState {
  isRecording: boolean
  recordingTime: number
  audioLevels: readonly number[]
}

const BITS_PER_SECOND = 64_000
const LEVELS_EVERY_MS = 33
const IOS_SLICE_MS = 250
/**
 * The name under which a recording keeps the screen on. If the screen turned off, the system could take the microphone
 * away.
 */
const AWAKE_REASON = 'recording'

const isIos = (): boolean => /iPad|iPhone|iPod/.test(navigator.userAgent)

function recordingType(): string {
  const [candidates, otherwise] = isIos()
    ? [['audio/mp4;codecs=mp4a.40.2', 'audio/mp4', 'audio/webm;codecs=opus', 'audio/webm'], 'audio/mp4']
    : [['audio/webm;codecs=opus', 'audio/webm', 'audio/mp4', 'audio/ogg'], 'audio/webm']
  return candidates.find((type) => MediaRecorder.isTypeSupported(type)) ?? otherwise
}

async function configureAudioSession(call: 'configureForRecording' | 'configureForPlayback'): Promise<void> {
  if (!isNativeApp()) return
  try {
    if (call === 'configureForRecording') await nativePlugins.audioSession[call]({ preferBuiltInMic: true })
    else await nativePlugins.audioSession[call]()
  } catch (failure) {
    const what = call === 'configureForRecording' ? 'configure' : 'restore'
    appLogger.warn(`[VoiceRecording] Failed to ${what} audio session`, { error: String(failure) })
  }
}

interface Meter {
  context: AudioContext
  analyser: AnalyserNode
  samples: Float32Array<ArrayBuffer>
  /** On iOS, a clone of the stream for the analyser: some phones record nothing from a stream that is also analysed. */
  copy?: MediaStream
}

/** Records the microphone, one recording at a time. `connect` sets who receives the finished recordings. */
export class VoiceCapture {
  readonly state = createStore<VoiceCaptureState>(() => ({
    isRecording: false,
    recordingTime: 0,
    audioLevels: IDLE_LEVELS,
  }))
  private starting: AbortController | null = null
  private recorder: MediaRecorder | null = null
  private stream: MediaStream | null = null
  private meter: Meter | null = null
  private startedAt = 0
  private timer: ReturnType<typeof setInterval> | undefined
  private frame = 0
  private onStopped: OnRecording | undefined

  private receiver: ((recording: VoiceRecordingResult) => void) | undefined

  /**
   * Sends finished recordings to `receiver`. The returned function disconnects `receiver` and discards a recording that
   * is still running. With `keepsLast`, it ends that recording instead, and `receiver` still gets it.
   */
  connect(receiver: (recording: VoiceRecordingResult) => void, keepsLast = false): () => void {
    this.receiver = receiver
    return () => {
      this.receiver = undefined
      if (keepsLast && this.recorder)
        this.stop(false, (last) => {
          stopWarmMicrophone()
          if (last) receiver(last)
        })
      else if (this.starting || this.recorder) this.stop(true)
      stopWarmMicrophone()
    }
  }

  async start(): Promise<boolean> {
    if (this.recorder || this.starting) return false
    const start = (this.starting = new AbortController())
    const { signal } = start
    const startedAt = performance.now()
    // Otherwise the length of the last recording would be shown until the microphone is open.
    this.state.setState({ recordingTime: 0 })
    openMicrophone(this)
    try {
      if (!('mediaDevices' in navigator) || typeof MediaRecorder === 'undefined') {
        earlyToast.error('您的浏览器不支持录音功能', { id: 'mic-not-supported' })
        return false
      }
      const warm = takeWarmMicrophone()
      const [deviceId] = await Promise.all([
        warm ? null : findBuiltInMicrophone(),
        configureAudioSession('configureForRecording'),
      ])
      const preparedAt = performance.now()
      this.stream = warm ?? (signal.aborted ? null : await openMicrophoneStream(deviceId))
      if (signal.aborted || !this.stream) return false
      const openedAt = performance.now()
      this.record(this.stream)
      appLogger.info('[VoiceRecording] capture started', {
        warm: warm ? 1 : 0,
        startToRecorderMs: Math.round(performance.now() - startedAt),
        sessionMs: Math.round(preparedAt - startedAt),
        openMs: Math.round(openedAt - preparedAt),
      })
      return true
    } catch (failure) {
      appLogger.error('[VoiceRecording] 录音启动失败', { error: String(failure) })
      earlyToast.error('录音失败，请稍后重试', { id: 'mic-error' })
      this.detach()
      return false
    } finally {
      this.starting = null
      if (!this.state.getState().isRecording) {
        this.release(false)
        await this.restoreAudio()
      }
    }
  }

  /** Ends the recording. `onResult` gets it instead of the receiver, or gets null if nothing was recorded. */
  stop(discard: boolean, onResult?: OnRecording): void {
    const { recorder } = this
    const wasActive = this.starting !== null || recorder !== null
    this.starting?.abort()
    if (discard) {
      this.detach()
      this.release(false)
    } else if (recorder?.state === 'recording') {
      this.onStopped = onResult
      // Don't call `requestData` before `stop`: it divides the data, and Chromium then leaves out the duration, which
      // is needed for seeking.
      recorder.stop()
    } else onResult?.(null)
    this.setIdle()
    if (discard) this.state.setState({ recordingTime: 0 })
    // If `start` is still running, it calls `restoreAudio` itself.
    if (wasActive && !this.starting) void this.restoreAudio()
  }

  /** Tells `speechFocus` that the microphone is closed, so that other sounds continue. */
  private async restoreAudio(): Promise<void> {
    await configureAudioSession('configureForPlayback')
    // The next recording may have begun meanwhile, and needs the microphone.
    if (!this.starting && !this.state.getState().isRecording) closeMicrophone(this)
  }

  /** Computed from the clock, because timers are slowed down in a hidden page. */
  private updateRecordingTime(): void {
    this.state.setState({ recordingTime: Math.floor((performance.now() - this.startedAt) / 1000) })
  }

  private setIdle(): void {
    if (this.state.getState().isRecording) {
      this.updateRecordingTime()
      void releaseScreenWakeLock(AWAKE_REASON)
    }
    clearInterval(this.timer)
    cancelAnimationFrame(this.frame)
    this.state.setState({ isRecording: false, audioLevels: IDLE_LEVELS })
  }

  private record(stream: MediaStream): void {
    const type = recordingType()
    const recorder = new MediaRecorder(stream, { mimeType: type, audioBitsPerSecond: BITS_PER_SECOND })
    const chunks: Blob[] = []
    recorder.addEventListener('dataavailable', ({ data }) => {
      if (data.size) chunks.push(data)
    })
    recorder.addEventListener('stop', () => {
      // This event also comes after a recording was discarded, and is ignored then.
      if (this.recorder !== recorder) return
      // The recording has ended without a call of `stop`, for example because the microphone was unplugged.
      if (this.state.getState().isRecording) {
        this.setIdle()
        void this.restoreAudio()
      }
      this.finish(new Blob(chunks, { type }))
    })
    this.recorder = recorder
    // When the microphone is unplugged, Chromium's recorder would continue to record silence, so it is stopped here.
    for (const track of stream.getAudioTracks())
      track.addEventListener('ended', () => recorder.state === 'recording' && recorder.stop(), { once: true })
    recorder.start(isIos() ? IOS_SLICE_MS : undefined)
    this.startedAt = performance.now()
    this.state.setState({ isRecording: true })
    this.timer = setInterval(() => this.updateRecordingTime(), 1_000)
    void acquireScreenWakeLock(AWAKE_REASON)
    this.measureLevels(stream)
  }

  private finish(blob: Blob): void {
    const duration = this.state.getState().recordingTime
    const receive = this.onStopped
    this.onStopped = undefined
    this.recorder = null
    this.release(true)
    const recording = duration >= 1 && blob.size ? { blob, url: URL.createObjectURL(blob), duration } : null
    if (!recording) this.state.setState({ recordingTime: 0 })
    if (receive) receive(recording)
    else if (recording && this.receiver) this.receiver(recording)
    else if (recording) URL.revokeObjectURL(recording.url)
  }

  private detach(): void {
    const { recorder } = this
    this.recorder = null
    this.onStopped = undefined
    if (recorder && recorder.state !== 'inactive') recorder.stop()
  }

  private release(keepWarm: boolean): void {
    const { stream, meter } = this
    this.stream = null
    this.meter = null
    meter?.copy?.getTracks().forEach((track) => track.stop())
    void meter?.context.close().catch(() => undefined)
    if (stream) releaseMicrophoneStream(stream, keepWarm)
  }

  private measureLevels(stream: MediaStream): void {
    try {
      const context = new AudioContext()
      void context.resume()
      const analyser = context.createAnalyser()
      analyser.fftSize = 2048
      const copy = isIos() ? stream.clone() : undefined
      this.meter = { context, analyser, samples: new Float32Array(2048), copy }
      context.createMediaStreamSource(copy ?? stream).connect(analyser)
    } catch (failure) {
      appLogger.warn('[VoiceRecording] Failed to initialize audio analyser', { error: String(failure) })
      return
    }
    const startedAt = performance.now()
    let last = 0
    let isHeard = false
    const measure = (now: number) => {
      this.frame = requestAnimationFrame(measure)
      if (!this.meter || now - last < LEVELS_EVERY_MS) return
      last = now
      const { analyser, samples } = this.meter
      analyser.getFloatTimeDomainData(samples)
      const { audioLevels } = this.state.getState()
      const levels = computeLevelBars(samples, audioLevels)
      if (levels !== audioLevels) this.state.setState({ audioLevels: levels })
      if (isHeard || !levels.some((level) => level > 0.12)) return
      isHeard = true
      appLogger.info('[VoiceRecording] first sound', { afterMs: Math.round(now - startedAt) })
    }
    this.frame = requestAnimationFrame(measure)
  }
}
