import { beforeEach, expect, test, vi } from 'vitest'
import { earlyToast } from '@/ui/overlays/earlyToast'
import { useAudioPlayerStore } from '../audio/useAudioPlayerStore'
import { computeLevelBars, IDLE_LEVELS } from './computeLevelBars'
import { VoiceCapture } from './VoiceCapture'

const openMicrophone = vi.fn()
const track = () =>
  Object.assign(new EventTarget(), {
    readyState: 'live',
    muted: false,
    label: '',
    stop: vi.fn(),
    getSettings: () => ({}),
  })

const CLOCKS = ['Date', 'performance', 'setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] as const

class FakeRecorder extends EventTarget {
  static isTypeSupported = (type: string) => type === 'audio/webm'
  state = 'inactive'
  start = () => {
    this.state = 'recording'
  }
  stop = () => {
    this.state = 'inactive'
    queueMicrotask(() => {
      const data = new Blob(['sound'])
      this.dispatchEvent(Object.assign(new Event('dataavailable'), { data }))
      this.dispatchEvent(new Event('stop'))
    })
  }
}

const player = useAudioPlayerStore.getState()
const suspend = vi.fn()
const resume = vi.fn()

beforeEach(() => {
  openMicrophone.mockReset().mockImplementation(async () => {
    const tracks = [track()]
    return { getTracks: () => tracks, getAudioTracks: () => tracks }
  })
  vi.stubGlobal('MediaRecorder', FakeRecorder)
  vi.stubGlobal('navigator', {
    userAgent: 'desktop',
    mediaDevices: { getUserMedia: openMicrophone, enumerateDevices: async () => [] },
  })
  useAudioPlayerStore.setState({ ...player, suspendForRecording: suspend, resumeFromRecording: resume })
  suspend.mockClear()
  resume.mockClear()
})

const listen = () => {
  const capture = new VoiceCapture()
  const received = vi.fn()
  return { capture, received, leave: capture.connect(received) }
}

test('the receiver gets a recording with its duration, and the music resumes', async () => {
  vi.useFakeTimers({ toFake: [...CLOCKS] })
  const { capture, received, leave } = listen()
  expect(await capture.start()).toBe(true)
  expect(await capture.start()).toBe(false)
  await vi.advanceTimersByTimeAsync(3_500)
  capture.stop(false)
  await vi.advanceTimersByTimeAsync(0)
  expect(received.mock.calls[0]![0]).toMatchObject({ duration: 3 })
  expect([suspend.mock.calls.length, resume.mock.calls.length]).toEqual([1, 1])

  // The microphone stays open for a few seconds, so it isn't requested again.
  const opening = capture.start()
  expect(capture.state.getState().recordingTime).toBe(0)
  await opening
  expect(openMicrophone).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(500)
  const short = vi.fn()
  capture.stop(false, short)
  await vi.advanceTimersByTimeAsync(0)
  expect(short).toHaveBeenCalledWith(null)
  leave()
  vi.useRealTimers()
})

test('unplugging the microphone ends the recording, and what was recorded is kept', async () => {
  vi.useFakeTimers({ toFake: [...CLOCKS] })
  const { capture, received, leave } = listen()
  await capture.start()
  await vi.advanceTimersByTimeAsync(2_000)
  const stream: MediaStream = await openMicrophone.mock.results[0]!.value
  stream.getAudioTracks()[0]!.dispatchEvent(new Event('ended'))
  await vi.advanceTimersByTimeAsync(5_000)
  expect(capture.state.getState()).toMatchObject({ isRecording: false, recordingTime: 2 })
  expect([received.mock.calls[0]![0].duration, resume.mock.calls.length]).toEqual([2, 1])
  leave()
  vi.useRealTimers()
})

test.each([true, false])('a recording that still runs when the screen is left is kept: %s', async (keepsLast) => {
  vi.useFakeTimers({ toFake: [...CLOCKS] })
  const capture = new VoiceCapture()
  const received = vi.fn()
  const leave = capture.connect(received, keepsLast)
  await capture.start()
  await vi.advanceTimersByTimeAsync(2_000)
  leave()
  await vi.advanceTimersByTimeAsync(0)
  expect(received).toHaveBeenCalledTimes(keepsLast ? 1 : 0)
  const stream = await openMicrophone.mock.results[0]!.value
  expect(stream.getTracks()[0].stop).toHaveBeenCalled()
  vi.useRealTimers()
})

test('stopping before the microphone is open makes no recording', async () => {
  const { capture, received } = listen()
  const started = capture.start()
  capture.stop(true)
  expect(await started).toBe(false)
  expect(capture.state.getState().isRecording).toBe(false)
  expect([received.mock.calls.length, resume.mock.calls.length]).toEqual([0, 1])
})

test('when access to the microphone is denied, a toast says what to do', async () => {
  openMicrophone.mockRejectedValue(Object.assign(new Error('no'), { name: 'NotAllowedError' }))
  const error = vi.spyOn(earlyToast, 'error')
  expect(await listen().capture.start()).toBe(false)
  expect(error).toHaveBeenCalledWith('麦克风权限被拒绝', {
    description: '请在浏览器地址栏左侧点击图标允许访问麦克风',
    id: 'mic-permission',
  })
})

test('the level bars are highest in the middle, and stay still in silence', () => {
  const loud = new Float32Array(2048).fill(0.2)
  const bars = Array.from({ length: 12 }).reduce<readonly number[]>((now) => computeLevelBars(loud, now), IDLE_LEVELS)
  expect([bars[4], bars[0]!.toFixed(2), bars[0] === bars[8]]).toEqual([1, '0.14', true])
  expect(computeLevelBars(new Float32Array(2048), IDLE_LEVELS)).toBe(IDLE_LEVELS)
})
