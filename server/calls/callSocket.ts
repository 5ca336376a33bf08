/**
 * The WebSocket of a voice call. The first message signs the user in. Then text and sound are sent in both directions.
 */
import type { WSEvents } from 'hono/ws'
import type { WebSocket } from 'ws'
import { authenticate, isSignedIn, type SignedIn } from '../session.ts'
import type { World } from '../World.ts'
import { VoiceCall } from './VoiceCall.ts'

/**
 * How often a ping is sent. A muted call sends nothing itself, and many proxies close a connection after a minute
 * without data.
 */
const BEAT_MS = 20_000

/** `origin` is the server's address as the app reaches it. */
export function callSocket(world: World, origin = ''): WSEvents {
  let beats: NodeJS.Timeout | undefined
  let caller: SignedIn['Variables'] | undefined
  let call: VoiceCall | undefined

  return {
    onOpen: (_event, { raw }) => void (beats = setInterval(() => (raw as WebSocket).ping(), BEAT_MS)),
    async onMessage({ data }, ws) {
      // The session may end during the call, for example because the phone was lost and its owner changes the password.
      if (caller && !isSignedIn(world, caller)) {
        call?.cutOff()
        call = undefined
        return ws.close(4401, 'unauthorized')
      }
      if (data instanceof ArrayBuffer) return call?.listen(new Int16Array(data, 0, data.byteLength >> 1))
      const send = (type: string, fields?: object) => ws.send(JSON.stringify({ type, ...fields }))
      const message = readMessage(data as string)
      if (message.type === 'auth') {
        const known = await authenticate(world, `Bearer ${message.token ?? ''}`).catch(() => undefined)
        caller = known && { userId: known.account.id, sessionId: known.sessionId }
        if (caller) send('authenticated')
        else send('error', { message: '请先登录' })
      }
      if (!caller) return ws.close(4401, 'unauthorized')
      if (message.type === 'start' && !call) {
        const { sessionId, voiceId } = message
        const line = { send, sound: (frame: Uint8Array<ArrayBuffer>) => ws.send(frame) }
        call = new VoiceCall(world, { userId: caller.userId, sessionId, voiceId, origin }, line)
        send('ready', { sessionId: sessionId ?? '' })
        void call.greet()
      }
      if (message.type === 'greet') void call?.greet()
      if (message.type === 'commit') call?.commit()
      if (message.type === 'cancel') call?.silence()
      if (message.type === 'end') {
        const ending = call
        // The app sends sound until it receives `ended`. That sound is ignored.
        call = undefined
        await ending?.end()
        send('ended')
        ws.close()
      }
    },
    onClose() {
      clearInterval(beats)
      void call?.end()
    },
  }
}

function readMessage(text: string): Record<string, string | undefined> {
  try {
    return (JSON.parse(text) ?? {}) as Record<string, string | undefined>
  } catch {
    return {}
  }
}
