/** Tools that change how 小汐 addresses the user, how it speaks, and when it is quiet. */
import { z } from 'zod'
import { assistantSettingsOf, quietHoursOf } from '../settings/assistantSettings.ts'
import { time, words } from './fields.ts'
import { tool } from './Tool.ts'

/**
 * Is saved in the same change as `customAddress`, so that the mode and the name belong together.
 */
const ADDRESS = { addressMode: 'custom' }

export const callUser = tool({
  name: 'update_assistant_address',
  description: '记住怎么称呼用户',
  input: z.object({ name: words.max(20) }),
  run({ world, userId }, { name }) {
    assistantSettingsOf(world).change(userId, { ...ADDRESS, customAddress: name })
    return { said: `${name}，你好呀！以后就这么叫你。` }
  },
})

/**
 * Each entry writes one setting. `concise` and `detailed` share `responseStyle`, the next four
 * share `personalityStyle`, and `plain` touches only `emojiUsage`. The keys are also the values
 * that `setManner` accepts, so a new entry here extends the tool's input.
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
export type SpeakingStyle = keyof typeof STYLES

export const setManner = tool({
  name: 'update_assistant_manner',
  description: '改小汐说话的样子：简短、温和、随意……',
  input: z.object({ manner: z.enum(Object.keys(STYLES) as SpeakingStyle[]) }),
  run({ world, userId }, { manner }) {
    const { label, change } = STYLES[manner]
    assistantSettingsOf(world).change(userId, change)
    // Without a model, 小汐's answers are fixed texts, which don't follow this setting.
    return { said: world.model ? `好，以后我说话${label}。` : `记下了，说话${label}。不过要接上模型，我才改得过来。` }
  },
})

export const setQuietHours = tool({
  name: 'set_quiet_hours',
  description: '设定免打扰时段，这段时间小汐不主动开口',
  input: z.object({ start: time.optional(), end: time.optional() }),
  run({ world, userId }, { start, end }) {
    const settings = assistantSettingsOf(world)
    const known = quietHoursOf(settings.read(userId))
    // A side that isn't given keeps its present value: with 22:00 to 07:00 stored, a `start` of
    // 23:00 gives 23:00 to 07:00. The two aren't compared, so a span over midnight is accepted.
    // Both are written back and told, even if only one has changed.
    const quiet = { start: start ?? known.start, end: end ?? known.end }
    settings.change(userId, { quietHoursStart: quiet.start, quietHoursEnd: quiet.end })
    return {
      said: `好，${quiet.start} 到 ${quiet.end} 我不主动打扰你。你自己定的提醒照样会响，早晚的问候在[管家设置](/assistant-settings)里关。`,
    }
  },
})
