import { isToolId } from '@/core/text/isToolId'
import { getTtsVoiceOptions, useTtsVoiceStore } from '@/services/speech'

/** Tools of the assistant that change and read this device's voice settings. Each returns a message for the user. */

const speechRateLabel = (rate: number): string => (rate ? (rate < 0 ? '慢' : '快') : '正常')

export function setVoicePreferences({ voiceId, voiceName, speechRate }: Record<string, unknown>): string | undefined {
  if (voiceId !== undefined && !isToolId(voiceId, 80)) return undefined
  if (speechRate !== undefined && ![-20, 0, 25].includes(speechRate as number)) return undefined
  const { setVoiceId, setSpeechRate } = useTtsVoiceStore.getState()
  const done: string[] = []
  if (voiceId !== undefined) {
    setVoiceId(voiceId)
    done.push(typeof voiceName === 'string' && voiceName ? `音色「${voiceName}」` : '音色已更新')
  }
  if (speechRate !== undefined) {
    setSpeechRate(speechRate as number)
    done.push(`语速「${speechRateLabel(speechRate as number)}」`)
  }
  return done.length ? `已设置${done.join('、')}，下次朗读生效` : undefined
}

export async function describeVoicePreferences(): Promise<string> {
  const { voiceId, speechRate } = useTtsVoiceStore.getState()
  const options = await getTtsVoiceOptions().catch(() => null)
  const named = (id?: string) => options?.voices.find((voice) => voice.id === id)?.name
  const name = named(voiceId) ?? named(options?.defaultVoiceId) ?? voiceId
  return `本机语音偏好为「${name}」，语速「${speechRateLabel(speechRate)}」`
}
