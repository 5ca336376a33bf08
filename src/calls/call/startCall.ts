import { assistantToolWorked, assistantWrote } from '@/chat/engine/tools/assistantWrites'
import { runDeviceTool } from '@/chat/engine/tools/deviceTools'
import { appRouter } from '@/core/navigation/appRouter'
import { normalizeRoutePath } from '@/core/pages/routePath'
import { generateUuid } from '@/core/storage/generateUuid'
import { getCurrentUserId } from '@/localdata/currentUser'
import { AiApi, type NewCallRecord } from '@/services/AiApi'
import { useTtsVoiceStore } from '@/services/speech'
import { CallAudioEngine } from '../sound/CallAudioEngine'
import { playConnectedTones, playHungUpTones } from '../sound/callTones'
import { CallStore, setVoiceLevels, withTurn, type CallState } from './CallStore'
import { CallWebSocketClient, type CallToolResult } from './CallWebSocketClient'
import { finishCallRecord } from './finishCallRecord'

/** How long to wait until the server has confirmed the end of the call. */
const HANG_UP_MS = 2500
/** Time for the last tones, and for the orb to fade out. */
const FAREWELL_MS = 650
const ERROR_MS = 4000
/** After this time without an answer, the assistant is no longer shown as thinking. */
const THINKING_MS = 12_000
/**
 * The timer runs every second, and in a hidden page at least once a minute. After a longer gap, the device was asleep.
 * So no more than this is added to the call's duration at once.
 */
const MAX_TICK_MS = 60_000

export interface RunningCall {
  endCall: () => void
  toggleMute: () => void
  toggleSpeaker: () => void
  /** Called when the screen closes. The record of the call is still saved. */
  leave: () => void
}

/** The call that was started last. When an earlier call has been saved, it must not close the page of this one. */
let latest: RunningCall | undefined

/** Calls the assistant. `CallStore` shows the state of the call. */
export function startCall(sessionId?: string): RunningCall {
  const userId = getCurrentUserId()
  const clientId = generateUuid()
  let isFinishing = false
  let isHangingUp = false
  let hangUpTimer: ReturnType<typeof setTimeout> | undefined
  let startedAt = Date.now()

  CallStore.setState(CallStore.getInitialState(), true)
  const { getState } = CallStore
  /** Changes the store. After the end of this call it does nothing, because the next call may already use the store. */
  const show = (change: Partial<CallState>) => {
    if (!isFinishing) CallStore.setState(change)
  }
  const stopTimers = runTimers()

  const engine = new CallAudioEngine({
    onPcmChunk: (samples) => client.sendPcm(samples),
    onVoiceLevels: (levels) => {
      if (!isFinishing) setVoiceLevels(levels)
    },
    onMicrophoneLost: () => show({ isMicrophoneGone: true }),
  })
  const client = new CallWebSocketClient({
    onReady() {
      if (getState().status !== 'idle' || isFinishing) return
      playConnectedTones()
      engine.startRecording()
      startedAt = Date.now()
      show({ status: 'calling' })
    },
    onUserStart() {
      const { transcript, assistantText } = getState()
      const turns = withTurn(transcript, 'assistant', assistantText)
      show({ transcript: turns, assistantText: '', isAssistantSpeaking: false, isThinking: false })
    },
    onUserAsr: (userAsr) => show({ userAsr }),
    onUserAsrDone: (text) =>
      show({ transcript: withTurn(getState().transcript, 'user', text), userAsr: '', isThinking: !!text.trim() }),
    onAssistantStart: () => show({ isAssistantSpeaking: true, isThinking: false }),
    onAssistantText: (piece) => show({ assistantText: getState().assistantText + piece }),
    onAssistantDone(exitIntent) {
      const { transcript, assistantText } = getState()
      const turns = withTurn(transcript, 'assistant', assistantText)
      show({ transcript: turns, assistantText: '', isAssistantSpeaking: false, isThinking: false })
      if (exitIntent) endCall()
    },
    onToolCall: (call) => show({ toolItems: [...getState().toolItems, { ...call, phase: 'running' }] }),
    onToolResult: takeResult,
    onAudio: (bytes) => engine.playOutputPcm(bytes),
    onError(message) {
      if (!isHangingUp) show({ isThinking: false, error: message })
    },
    onEnded: () => void finish(),
  })

  function takeResult({ callId, name, success, card, approvalId, error, data }: CallToolResult): void {
    if (success) {
      void runDeviceTool(name, data)
      assistantToolWorked(name)
      if (card) assistantWrote(card.type)
    }
    const outcome = success
      ? ({ phase: 'done', card, approvalId, error } as const)
      : ({ phase: 'error', error } as const)
    const toolItems = getState().toolItems.map((item) => (item.callId === callId ? { ...item, ...outcome } : item))
    show({ toolItems })
  }

  function endCall(): void {
    if (isFinishing || isHangingUp) return
    isHangingUp = true
    show({ isAssistantSpeaking: false })
    client.end()
    hangUpTimer = setTimeout(() => void finish(), HANG_UP_MS)
  }

  /** The record of the call so far, including sentences that are still unfinished. */
  function recordOfNow(): NewCallRecord {
    const { durationSec, transcript, assistantText, userAsr } = getState()
    const turns = withTurn(withTurn(transcript, 'assistant', assistantText), 'user', userAsr)
    // Calculated from the duration, because a phone that was asleep may notice the end of the call hours later.
    const endedAt = new Date(startedAt + durationSec * 1000).toISOString()
    return { clientId, sessionId, durationSec, transcript: turns, endedAt }
  }

  async function finish(): Promise<void> {
    if (isFinishing) return
    const record = recordOfNow()
    show({ status: 'ended' })
    isFinishing = true
    clearTimeout(hangUpTimer)
    playHungUpTones()
    const farewell = new Promise((resolve) => setTimeout(resolve, FAREWELL_MS))
    await Promise.all([finishCallRecord({ userId, engine, client, record }), farewell])
    // A user who has already left the page stays where they are.
    if (latest === running && normalizeRoutePath(window.location.pathname) === '/call') appRouter.replace('/')
  }

  /** While the window is closing, there is only time for one request, not for the normal end of a call. */
  const saveWhileClosing = () => {
    if (!isFinishing && getState().status === 'calling')
      void AiApi.saveCallRecordWhileClosing(recordOfNow()).catch(() => undefined)
  }
  window.addEventListener('pagehide', saveWhileClosing)

  const capture = async () => {
    show({ isMicrophoneGone: false })
    if (!(await engine.startCapture())) show({ isMicrophoneGone: true })
  }
  void capture()
  client.connect(useTtsVoiceStore.getState().voiceId, sessionId)

  const running: RunningCall = {
    endCall,
    toggleMute() {
      const { muted: wasMuted, isMicrophoneGone } = getState()
      const muted = !wasMuted && !isMicrophoneGone
      show({ muted })
      engine.setMuted(muted)
      if (isMicrophoneGone) void capture()
    },
    toggleSpeaker() {
      const speakerOn = !getState().speakerOn
      show({ speakerOn })
      engine.setSpeakerOn(speakerOn)
    },
    leave() {
      stopTimers()
      window.removeEventListener('pagehide', saveWhileClosing)
      if (isFinishing) return
      if (getState().status === 'calling') {
        void finish()
        return
      }
      isFinishing = true
      clearTimeout(hangUpTimer)
      client.close()
      engine.dispose()
    },
  }
  latest = running
  return running
}

/** Counts the seconds of the call. Hides error messages and the "thinking" state after a few seconds. */
function runTimers(): () => void {
  const { setState, subscribe } = CallStore
  const timers: Partial<Record<'seconds' | 'error' | 'thinking', ReturnType<typeof setTimeout>>> = {}
  const stopWatching = subscribe((now, before) => {
    if (now.status !== before.status) {
      clearInterval(timers.seconds)
      let countedAt = Date.now()
      let talkedMs = 0
      // Adds the time since the last run, and not one second: in a hidden page, the timer runs less often.
      const count = () => {
        const now = Date.now()
        talkedMs += Math.min(now - countedAt, MAX_TICK_MS)
        countedAt = now
        setState({ durationSec: Math.round(talkedMs / 1000) })
      }
      if (now.status === 'calling') timers.seconds = setInterval(count, 1000)
    }
    if (now.error !== before.error) {
      clearTimeout(timers.error)
      if (now.error) timers.error = setTimeout(() => setState({ error: undefined }), ERROR_MS)
    }
    if (now.isThinking !== before.isThinking) {
      clearTimeout(timers.thinking)
      if (now.isThinking) timers.thinking = setTimeout(() => setState({ isThinking: false }), THINKING_MS)
    }
  })
  return () => {
    stopWatching()
    Object.values(timers).forEach(clearTimeout)
  }
}
