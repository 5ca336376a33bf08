import { appLogger } from '@/core/log/appLogger'
import { isNativeApp } from '@/core/platform/platform'
import { messageOf } from '@/core/text/messageOf'
import { earlyToast } from '@/ui/overlays/earlyToast'

/** Audio settings for speech: the sound is recorded in mono and without any processing. */
const VOICE_CAPTURE_CONSTRAINTS: MediaTrackConstraints = {
  sampleRate: { ideal: 48_000 },
  channelCount: { ideal: 1 },
  echoCancellation: false,
  noiseSuppression: false,
  autoGainControl: false,
}

const BUILT_IN = /built-?in|内置|internal|primary|speakerphone|免提|主麦克风/i
const EARPIECE = /earpiece|听筒|receiver/i
const WIRELESS = /bluetooth|蓝牙|airpod|buds|wh-|wf-|freebuds|beats|jbl|sony|bose|sennheiser/i

/** The device id of the built-in microphone; null if there is none, undefined if it has to be searched for. */
let builtInId: string | null | undefined
let isWatching = false

export async function findBuiltInMicrophone(): Promise<string | null> {
  const { mediaDevices } = navigator
  if (!isWatching) {
    isWatching = true
    mediaDevices.addEventListener?.('devicechange', () => (builtInId = undefined))
  }
  if (builtInId !== undefined) return builtInId
  try {
    const inputs = (await mediaDevices.enumerateDevices()).filter(
      ({ kind, deviceId }) => kind === 'audioinput' && deviceId && deviceId !== 'default',
    )
    const found =
      inputs.find(({ label }) => BUILT_IN.test(label)) ??
      inputs.find(({ label }) => EARPIECE.test(label)) ??
      inputs.find(({ label }) => label && !WIRELESS.test(label))
    return (builtInId = found?.deviceId ?? null)
  } catch (failure) {
    appLogger.warn('[VoiceRecording] enumerateDevices failed', { error: String(failure) })
    return null
  }
}

function describe(source: string, stream: MediaStream): MediaStream {
  const [track] = stream.getAudioTracks()
  if (!track) appLogger.warn('[VoiceRecording] capture stream has no audio track', { source })
  else appLogger.info('[VoiceRecording] capture profile', { source, label: track.label, ...track.getSettings() })
  return stream
}

/**
 * Opens the microphone. If that fails, it tries again with fewer constraints. If all attempts fail, the user is told
 * why.
 */
export async function openMicrophoneStream(deviceId: string | null): Promise<MediaStream | null> {
  const open = (audio: MediaStreamConstraints['audio']) => navigator.mediaDevices.getUserMedia({ audio })
  if (deviceId)
    try {
      return describe('built-in-mic', await open({ ...VOICE_CAPTURE_CONSTRAINTS, deviceId: { exact: deviceId } }))
    } catch (failure) {
      appLogger.warn('[VoiceRecording] Built-in mic selection failed, use default', { error: String(failure) })
      builtInId = undefined
    }
  try {
    return describe('default-constrained', await open(VOICE_CAPTURE_CONSTRAINTS))
  } catch {
    // Some devices support none of the constraints, so the next attempt has none.
  }
  try {
    return describe('fallback-raw', await open(true))
  } catch (failure) {
    showMicrophoneError(failure)
    return null
  }
}

const MOBILE = /Android|webOS|iPhone|iPad|iPod|BlackBerry|IEMobile|Opera Mini/i

function showMicrophoneError(failure: unknown): void {
  switch (failure instanceof Error && failure.name) {
    case 'NotAllowedError':
    case 'PermissionDeniedError': {
      const where = isNativeApp()
        ? '请确保已在系统设置中允许访问麦克风：设置 > 应用 > 岚汐记 > 权限 > 麦克风'
        : MOBILE.test(navigator.userAgent)
          ? '请在浏览器设置中允许访问麦克风'
          : '请在浏览器地址栏左侧点击图标允许访问麦克风'
      const title = isNativeApp() ? '麦克风访问失败' : '麦克风权限被拒绝'
      earlyToast.error(title, { description: where, id: 'mic-permission' })
      break
    }
    case 'NotFoundError':
      earlyToast.error('未找到麦克风设备', { description: '请确保设备已连接麦克风', id: 'mic-not-found' })
      break
    case 'NotReadableError':
      earlyToast.error('麦克风暂时无法访问，请稍后重试', { id: 'mic-error' })
      break
    case 'OverconstrainedError':
      earlyToast.error('麦克风不支持所需的音频参数', { id: 'mic-error' })
      break
    default:
      earlyToast.error('录音失败', { description: messageOf(failure, '未知错误'), id: 'mic-error' })
  }
}

const KEEP_WARM_MS = 8_000

/** A microphone that was just used stays open for a few seconds, so that the next recording starts at once. */
let warm: { stream: MediaStream; timer: ReturnType<typeof setTimeout> } | undefined
let stopsWhenHidden = false

const stopTracks = (stream: MediaStream): void => stream.getTracks().forEach((track) => track.stop())

const isHealthy = (stream: MediaStream): boolean => {
  const tracks = stream.getAudioTracks()
  return tracks.length > 0 && tracks.every(({ readyState, muted }) => readyState === 'live' && !muted)
}

export function stopWarmMicrophone(): void {
  const last = takeWarm()
  if (last) stopTracks(last)
}

function takeWarm(): MediaStream | undefined {
  clearTimeout(warm?.timer)
  const stream = warm?.stream
  warm = undefined
  return stream
}

/** The microphone that is still open, if it works. */
export function takeWarmMicrophone(): MediaStream | null {
  const stream = takeWarm()
  if (!stream || isHealthy(stream)) return stream ?? null
  stopTracks(stream)
  return null
}

export function releaseMicrophoneStream(stream: MediaStream, keepWarm: boolean): void {
  if (!keepWarm || !isHealthy(stream)) {
    stopTracks(stream)
    return
  }
  stopWarmMicrophone()
  warm = { stream, timer: setTimeout(stopWarmMicrophone, KEEP_WARM_MS) }
  if (stopsWhenHidden) return
  stopsWhenHidden = true
  window.addEventListener('pagehide', stopWarmMicrophone)
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'hidden') stopWarmMicrophone()
  })
}
