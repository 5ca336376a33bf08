/*
 * Gives each kind of notification its label and icon for the head of the card. The table is built
 * once when the module loads, and noticeTypeOf is the only way to it from outside.
 */
import { Award, Flame, HeartHandshake, Moon, Sunrise, Trophy } from 'lucide-react'
import type { ComponentType } from 'react'
import {
  VelmorineCloudPc,
  VelmorineGoal,
  VelmorineHabit,
  VelmorineMemory,
  VelmorineNotification,
  VelmorineSystem,
  VelmorineTask,
  VelmorineTodo,
} from '@/ui/icons/brandIcons'

interface NoticeType {
  label: string
  /**
   * Limited to the two props that the card passes, so that icons from lucide and the app's own
   * ones both fit.
   */
  icon: ComponentType<{ size?: number; 'aria-hidden'?: boolean }>
}

/**
 * The keys are the `noticeType` values of messages and must match them exactly. A Map finds only
 * these entries, whereas a plain object would also answer to inherited names such as
 * "constructor".
 */
const NOTICE_TYPES: ReadonlyMap<string, NoticeType> = new Map(
  Object.entries({
    schedule_task: { label: '定时任务', icon: VelmorineTask },
    system_schedule_paused: { label: '系统任务已暂停', icon: VelmorineTask },
    goal_deadline: { label: '目标提醒', icon: VelmorineGoal },
    goal_stagnation: { label: '目标提醒', icon: VelmorineGoal },
    goal_milestone: { label: '目标进展', icon: VelmorineGoal },
    goal_completed: { label: '目标达成', icon: Trophy },
    goal_reminder: { label: '目标提醒', icon: VelmorineGoal },
    streak_risk: { label: '记录提醒', icon: Flame },
    achievement: { label: '成就提醒', icon: Award },
    mood_support: { label: '心情关怀', icon: HeartHandshake },
    morning_greeting: { label: '晨间简报', icon: Sunrise },
    evening_review: { label: '晚间复盘', icon: Moon },
    reactivation_notice: { label: '管家来信', icon: HeartHandshake },
    farewell_notice: { label: '管家留言', icon: VelmorineNotification },
    preparation_draft: { label: '待办准备', icon: VelmorineTodo },
    daily_digest: { label: '每日精选', icon: VelmorineMemory },
    async_task: { label: '云任务完成', icon: VelmorineTask },
    system_reward: { label: '成长播报', icon: VelmorineSystem },
    cloud_pc_disk_expiry: { label: '磁盘提醒', icon: VelmorineCloudPc },
    todo_reminder: { label: '待办提醒', icon: VelmorineTodo },
    habit_reminder: { label: '打卡提醒', icon: VelmorineHabit },
  }),
)

/**
 * A type without an entry still gets a card, with the general label and icon, so a new kind of
 * notification doesn't break the chat.
 */
export const noticeTypeOf = (noticeType = ''): NoticeType =>
  NOTICE_TYPES.get(noticeType) ?? { label: '系统通知', icon: VelmorineNotification }
