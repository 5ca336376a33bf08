import { Compass, Heart, Laugh, Mountain, Sun } from 'lucide-react'
import type { AssistantSettings } from '@/services/AssistantSettings'
import type { SettingOption } from '../form/OptionPickerSheet'

type Options<Field extends keyof AssistantSettings> = readonly SettingOption<
  NonNullable<AssistantSettings[Field]> & string
>[]

export const ADDRESS_MODE_OPTIONS: Options<'addressMode'> = [
  { value: 'friend', label: '朋友', description: '像朋友一样称呼你' },
  { value: 'classmate', label: '同学', description: '像同学一样称呼你' },
  { value: 'teacher', label: '老师', description: '像老师一样称呼你' },
  { value: 'custom', label: '自定义', description: '自定义专属称呼' },
]

export const PERSONALITY_STYLE_OPTIONS: Options<'personalityStyle'> = [
  { value: 'humorous', label: '幽默风趣', description: '爱开玩笑、爱打趣，正事上不含糊', icon: <Laugh size={20} /> },
  { value: 'warm', label: '温暖友好', description: '像一位知心朋友，善于倾听和共情', icon: <Heart size={20} /> },
  { value: 'professional', label: '专业理性', description: '注重逻辑分析，提供客观建议', icon: <Compass size={20} /> },
  { value: 'lively', label: '活泼可爱', description: '充满活力，用轻松愉快的方式交流', icon: <Sun size={20} /> },
  { value: 'calm', label: '沉稳内敛', description: '深思熟虑，给予稳重可靠的建议', icon: <Mountain size={20} /> },
]

export const RESPONSE_STYLE_OPTIONS: Options<'responseStyle'> = [
  { value: 'concise', label: '简洁精炼', description: '直击要点，不拖泥带水' },
  { value: 'balanced', label: '平衡适中', description: '既有关键信息又有适当展开' },
  { value: 'detailed', label: '详细深入', description: '提供充分的背景和解释' },
]

export const EMOJI_USAGE_OPTIONS: Options<'emojiUsage'> = [
  { value: 'rich', label: '丰富', description: '大量使用表情符号' },
  { value: 'moderate', label: '适中', description: '适当使用表情符号' },
  { value: 'minimal', label: '简洁', description: '偶尔使用表情符号' },
  { value: 'none', label: '不使用', description: '纯文字回复' },
]
