/** Text to speech by an external service with the common API. If it fails, the built-in voice speaks. */
import { callService, type Service } from './Service.ts'
import { builtInVoice, voiceNamesOf, type Voice } from './Voice.ts'

const TIMEOUT_MS = 20_000
/** How long the service isn't used after a failure. Otherwise every sentence would have to wait for another failure. */
const REST_MS = 60_000

export function connectVoice(service: Service): Voice {
  let restsUntil = 0
  return async (text, manner) => {
    if (Date.now() < restsUntil) return builtInVoice(text, manner)
    const { format, voiceId, speechRate = 0 } = manner
    const { service: voice } = voiceNamesOf(voiceId)
    const words = { model: service.model, input: text, voice, speed: 1 + speechRate / 100, response_format: format }
    const body = new Blob([JSON.stringify(words)], { type: 'application/json' })
    try {
      const answer = await callService(service, 'audio/speech', body, AbortSignal.timeout(TIMEOUT_MS))
      if (!answer.ok) throw new Error(String(answer.status))
      return new Uint8Array(await answer.arrayBuffer())
    } catch (failure) {
      const { message } = failure as Error
      console.error('声音服务没有出声', message)
      // With these statuses, the service may have rejected only this text, so the next text is sent to it again.
      if (!['400', '422'].includes(message)) restsUntil = Date.now() + REST_MS
      return builtInVoice(text, manner)
    }
  }
}
