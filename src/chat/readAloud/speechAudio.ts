import { synthesizeSpeech, useTtsVoiceStore } from '@/services/speech'

const MAX_ENTRIES = 80

/** Spoken texts by voice, speed and words, the least used first. */
const cache = new Map<string, Promise<string>>()

/** The address of a spoken text, in the voice chosen now. What was said once is not asked for again. */
export function speechAudio(text: string): Promise<string> {
  const { voiceId, speechRate } = useTtsVoiceStore.getState()
  const key = `${voiceId}|${speechRate}|${text}`
  const audio = cache.get(key) ?? synthesizeSpeech({ text, scene: 'chat_read', voiceId, speechRate })
  cache.delete(key)
  cache.set(key, audio)
  audio.catch(() => {
    if (cache.get(key) === audio) cache.delete(key)
  })
  for (const [oldest, forgotten] of cache) {
    if (cache.size <= MAX_ENTRIES) break
    cache.delete(oldest)
    forgotten.then((url) => URL.revokeObjectURL(url)).catch(() => undefined)
  }
  return audio
}
