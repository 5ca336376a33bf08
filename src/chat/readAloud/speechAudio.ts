import { synthesizeSpeech, useTtsVoiceStore } from '@/services/speech'

const MAX_ENTRIES = 80

/** Audio URLs by voice, speed and text. The least recently used entry is first. */
const cache = new Map<string, Promise<string>>()

/** Returns the audio URL of a text in the current voice. The result is cached. */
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
