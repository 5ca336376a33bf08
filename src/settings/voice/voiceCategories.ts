/*
 * Lists voice categories with their voice counts, in order of first appearance if they have to be
 * collected.
 */
import type { TtsVoice, TtsVoiceOptions } from '@/services/speech'

export interface VoiceCategory {
  key: string
  label: string
  count: number
}

export const categoryOf = ({ category }: TtsVoice): string => category || 'general'

/** The server's categories. If there are none, they are collected from the voices. */
export function voiceCategories({ voices, categories }: TtsVoiceOptions): VoiceCategory[] {
  if (categories?.length) return categories
  const found = new Map<string, VoiceCategory>()
  for (const voice of voices) {
    const key = categoryOf(voice)
    // The first voice of a category decides its label; later ones only raise the count.
    const known = found.get(key) ?? { key, label: voice.categoryLabel || '其他', count: 0 }
    found.set(key, { ...known, count: known.count + 1 })
  }
  return [...found.values()]
}
