/** How 小汐 speaks to the user, as its settings have it. */
import { z } from 'zod'
import { assistantSettingsOf } from '../settings/assistantSettings.ts'
import { words } from './fields.ts'
import { tool } from './Tool.ts'

/**
 * Stores how the assistant addresses the user and in which style it speaks, as changes to that
 * user's assistant settings. Both tools pass just the fields they are about and confirm in one
 * sentence.
 */
const ADDRESS = { addressMode: 'custom' }

export const callUser = tool({
  name: 'update_assistant_address',
  about: '记住怎么称呼用户',
  input: z.object({ name: words.max(20) }),
  run({ world, userId }, { name }) {
    assistantSettingsOf(world).change(userId, { ...ADDRESS, customAddress: name })
    return { said: `${name}，你好呀！以后就这么叫你。` }
  },
})

/**
 * The keys are the values that the tool accepts, so a new entry extends its schema too. Each entry
 * changes one setting: `concise` and `warm` touch different ones, whereas `warm` and `lively` set
 * the same one, so the later choice replaces the earlier.
 */
const STYLES = {
  concise: { label: '简短些', change: { responseStyle: 'concise' } },
  detailed: { label: '详细些', change: { responseStyle: 'detailed' } },
  warm: { label: '温和些', change: { personalityStyle: 'warm' } },
  lively: { label: '随意些', change: { personalityStyle: 'lively' } },
  humorous: { label: '风趣些', change: { personalityStyle: 'humorous' } },
  professional: { label: '正经些', change: { personalityStyle: 'professional' } },
  plain: { label: '少用表情', change: { emojiUsage: 'none' } },
}
export type Manner = keyof typeof STYLES

export const setManner = tool({
  name: 'update_assistant_manner',
  about: '改小汐说话的样子：简短、温和、随意……',
  input: z.object({ manner: z.enum(Object.keys(STYLES) as Manner[]) }),
  run({ world, userId }, { manner }) {
    const { label, change } = STYLES[manner]
    assistantSettingsOf(world).change(userId, change)
    return { said: `好，以后我说话${label}。` }
  },
})

export const mannerTools = [callUser, setManner]
