/**
 * The voice call's socket: signs in with the first message, then takes turns. Nobody listens to the microphone here,
 * so a turn ends when the app says so ("commit"), and the voice that answers is silence of the right length.
 */
import type { WSContext, WSEvents } from 'hono/ws'
import { answerTo } from './assistant/answers.ts'
import { listen } from './assistant/speech.ts'
import { authenticate } from './session.ts'
import type { World } from './World.ts'

/** 24,000 samples of two bytes a second; about one letter every 0.2 s. */
const BYTES_A_LETTER = 9600

export function voiceCall(world: World): WSEvents {
  let isSignedIn = false
  let turns = 0
  const send = (ws: WSContext, type: string, fields: object = {}) => ws.send(JSON.stringify({ type, ...fields }))
  const answer = (ws: WSContext, said: string) => {
    const { text } = answerTo(said, turns++)
    send(ws, 'assistant_start')
    send(ws, 'assistant_text', { text })
    ws.send(new Uint8Array(text.length * BYTES_A_LETTER))
    send(ws, 'assistant_done', { exitIntent: /再见|挂了|拜拜/.test(said) })
  }

  return {
    async onMessage({ data }, ws) {
      if (typeof data !== 'string') return
      const message = readMessage(data)
      if (message.type === 'auth') {
        isSignedIn = await authenticate(world, `Bearer ${message.token ?? ''}`).then(
          () => true,
          () => false,
        )
        if (isSignedIn) return send(ws, 'authenticated')
        send(ws, 'error', { message: '请先登录' })
      }
      if (!isSignedIn) return ws.close(4401, 'unauthorized')
      if (message.type === 'start') send(ws, 'ready', { sessionId: message.sessionId ?? '' })
      if (message.type === 'greet') answer(ws, message.text ?? '你好')
      if (message.type === 'commit') {
        const text = listen(String(turns))
        send(ws, 'user_start')
        send(ws, 'user_asr_done', { text })
        answer(ws, text)
      }
      if (message.type === 'end') {
        send(ws, 'ended')
        ws.close()
      }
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
