/** The settings of 小汐: how it speaks, what it does on its own initiative, and when. */
import type { DiaryLook } from '../diary/composeDay.ts'
import { asText } from '../http/readRequest.ts'
import { oneRecordPerUser } from '../storage/oneRecordPerUser.ts'
import type { World } from '../World.ts'

const NEW_ACCOUNT = {
  name: '小汐',
  avatarType: 'default',
  personalityStyle: 'humorous',
  responseStyle: 'concise',
  emojiUsage: 'minimal',
  addressMode: 'friend',
  customPrompt: '',
  enableMorningGreeting: true,
  enableEveningReview: true,
  enableProactivePush: true,
  quietHoursStart: '22:00',
  quietHoursEnd: '06:00',
  maxProactivePerDay: 3,
  proactivityLevel: 'balanced',
  enableDailyDigest: true,
  enableAutoDiary: true,
  autoDiaryTime: '03:00',
  enableStarInsight: true,
  starInsightTime: '09:00',
  morningGreetingTime: '06:00',
  eveningReviewTime: '18:00',
}
export type AssistantSettings = typeof NEW_ACCOUNT &
  DiaryLook & { customAddress?: string; timeZone?: string; remoteJobPermissions?: { proactiveResearch?: boolean } }

export const assistantSettingsOf = (world: World) =>
  oneRecordPerUser<AssistantSettings>(world, 'assistantSettings', NEW_ACCOUNT)

/** The name that the user has given 小汐. If there is none, this is the default name that the app shows, too. */
export const assistantNameOf = (world: World, userId: string): string =>
  asText(assistantSettingsOf(world).read(userId).name).trim() || '岚汐管家'

/** 主动关怀: whether 小汐 may write to the user on its own initiative. */
export const isProactive = ({ enableProactivePush }: AssistantSettings): boolean => enableProactivePush !== false

/** The time that was set, or `usual` if it is invalid. */
export const validTimeOr = (usual: string, set: unknown): string =>
  typeof set === 'string' && /^([01]\d|2[0-3]):[0-5]\d$/.test(set) ? set : usual

type Quiet = Pick<AssistantSettings, 'quietHoursStart' | 'quietHoursEnd'>

export const quietHoursOf = ({ quietHoursStart, quietHoursEnd }: Quiet) => ({
  start: validTimeOr('22:00', quietHoursStart),
  end: validTimeOr('06:00', quietHoursEnd),
})

/**
 * Whether the time is in the user's quiet hours. They delay messages about goals that end soon or make no progress, and
 * tasks that start after an event, such as a completed todo. Quiet hours may include midnight. If start and end are
 * equal, there are none.
 */
export function isQuiet(settings: Quiet, time: string): boolean {
  const { start, end } = quietHoursOf(settings)
  return start <= end ? time >= start && time < end : time >= start || time < end
}
