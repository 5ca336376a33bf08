import type { ChatCardData } from '@/chat/engine/cards/types'
import { appLogger } from '@/core/log/appLogger'
import { API_BASE_URL } from '@/core/platform/apiHost'
import { keyValueStore } from '@/core/storage/keyValueStore'

export interface CallToolResult {
  callId: string
  name: string
  success: boolean
  card?: ChatCardData
  approvalId?: string
  error?: unknown
  /** The details that this device needs to carry out the tool, such as the length of a focus timer. */
  data?: unknown
}

/** The callbacks for the events of a call. All are optional. */
interface CallEvents {
  onReady: (sessionId: string) => void
  onUserStart: () => void
  /** Everything that the user has said in this sentence so far, not only the new words. */
  onUserAsr: (text: string) => void
  onUserAsrDone: (text: string) => void
  onAssistantStart: () => void
  /** The next part of the answer. */
  onAssistantText: (piece: string) => void
  onAssistantDone: (exitIntent: boolean) => void
  onToolCall: (call: { callId: string; name: string }) => void
  onToolResult: (result: CallToolResult) => void
  onAudio: (bytes: ArrayBuffer) => void
  onError: (message: string) => void
  /** Called once, when the server has ended the call or the connection is lost. */
  onEnded: () => void
}

/** 30 seconds of speech, with 16,000 samples per second and two bytes per sample. */
const MAX_WAITING_BYTES = 30 * 16_000 * 2

/** The WebSocket connection of one call. Text and events are sent as JSON, sound as raw samples. */
export class CallWebSocketClient {
  private ws: WebSocket | undefined
  private closed = false
  private startSent = false
  private authenticated = false
  private readyReceived = false
  private endedNotified = false
  private pendingTexts: string[] = []
  private pendingPcm: ArrayBuffer[] = []

  constructor(private readonly events: Partial<CallEvents>) {}

  connect(voiceId?: string, sessionId?: string): void {
    const ws = new WebSocket(`${API_BASE_URL.replace(/^http/, 'ws')}/ws/ai/duplex`)
    ws.binaryType = 'arraybuffer'
    ws.onopen = () => ws.send(JSON.stringify({ type: 'auth', token: keyValueStore.read('token') }))
    ws.onmessage = ({ data }: MessageEvent<string | ArrayBuffer>) => {
      if (this.closed) return
      if (typeof data !== 'string') this.events.onAudio?.(data)
      else this.receive(readMessage(data), { voiceId, sessionId })
    }
    ws.onerror = () => appLogger.error('[DavovaridCall] WebSocket error')
    ws.onclose = () => this.notifyEnded()
    this.ws = ws
  }

  /** Sends a block of the microphone's sound. Until the server is ready, the last 30 seconds are kept and sent later. */
  sendPcm(samples: Int16Array): void {
    if (!this.ws) return
    const copy = samples.slice().buffer
    if (this.readyReceived && this.isOpen()) {
      this.ws.send(copy)
      return
    }
    this.pendingPcm.push(copy)
    let waiting = this.pendingPcm.reduce((sum, { byteLength }) => sum + byteLength, 0)
    while (waiting > MAX_WAITING_BYTES) waiting -= this.pendingPcm.shift()!.byteLength
  }

  greet = (text: string): void => this.sendText({ type: 'greet', text })
  commit = (): void => this.sendText({ type: 'commit' })
  cancel = (): void => this.sendText({ type: 'cancel' })
  end = (): void => this.sendText({ type: 'end' })

  /** Ends the connection. After this, no more events are reported. */
  close(): void {
    this.closed = true
    this.endedNotified = true
    this.ws?.close()
    this.ws = undefined
    this.pendingPcm = []
  }

  private isOpen = (): boolean => this.ws?.readyState === WebSocket.OPEN

  private sendText(message: object): void {
    const text = JSON.stringify(message)
    if (this.isOpen() && this.authenticated) this.ws!.send(text)
    else if (this.isOpen() || this.ws?.readyState === WebSocket.CONNECTING) this.pendingTexts.push(text)
  }

  private notifyEnded(): void {
    if (this.endedNotified) return
    this.endedNotified = true
    this.events.onEnded?.()
  }

  private receive(message: Message, wishes: { voiceId?: string; sessionId?: string }): void {
    const { events } = this
    const { callId = '', name = '', text = '' } = message
    switch (message.type) {
      case 'authenticated':
        this.begin(wishes)
        break
      case 'ready':
        this.readyReceived = true
        events.onReady?.(message.sessionId ?? '')
        for (const samples of this.pendingPcm.splice(0)) if (this.isOpen()) this.ws!.send(samples)
        break
      case 'user_start':
        events.onUserStart?.()
        break
      case 'user_asr':
        events.onUserAsr?.(text)
        break
      case 'user_asr_done':
        events.onUserAsrDone?.(text)
        break
      case 'assistant_start':
        events.onAssistantStart?.()
        break
      case 'assistant_text':
        events.onAssistantText?.(text)
        break
      case 'assistant_done':
        events.onAssistantDone?.(message.exitIntent === true)
        break
      case 'tool_call':
        events.onToolCall?.({ callId, name })
        break
      case 'tool_result': {
        const { card, approvalId, error, data } = message
        const success = message.success === true
        const mayApprove = success && typeof approvalId === 'string'
        const question = mayApprove ? approvalId : undefined
        events.onToolResult?.({ callId, name, success, card, approvalId: question, error, data })
        break
      }
      case 'error':
        events.onError?.(message.message || '通话发生错误')
        break
      case 'ended':
        this.notifyEnded()
    }
  }

  private begin({ voiceId, sessionId }: { voiceId?: string; sessionId?: string }): void {
    if (this.startSent) return
    this.authenticated = true
    this.startSent = true
    const start = { type: 'start', voiceId: voiceId || undefined, sessionId: sessionId || undefined }
    for (const text of [...this.pendingTexts.splice(0), JSON.stringify(start)]) if (this.isOpen()) this.ws!.send(text)
  }
}

interface Message {
  type?: string
  sessionId?: string
  text?: string
  callId?: string
  name?: string
  message?: string
  exitIntent?: unknown
  success?: unknown
  card?: ChatCardData
  approvalId?: unknown
  error?: unknown
  data?: unknown
}

/** Text that isn't valid JSON counts as an empty message. */
function readMessage(text: string): Message {
  try {
    return (JSON.parse(text) as Message | null) ?? {}
  } catch {
    return {}
  }
}
