/** Tasks that the assistant performs at fixed times. They are account settings, not scheduled tasks of the user. */
export interface SystemTask {
  id: 'morning' | 'evening' | 'diary' | 'star'
  title: string
  rhythm: string
  about: string
  explanation: string
  timeField: 'morningGreetingTime' | 'eveningReviewTime' | 'autoDiaryTime' | 'starInsightTime'
  usualTime: string
  switchField: 'enableMorningGreeting' | 'enableEveningReview' | 'enableAutoDiary' | 'enableStarInsight'
  /** Whether the task is on for accounts that have never changed the setting. */
  isOnByItself: boolean
  /** The task is paused while proactive messages are switched off. */
  needsProactive: boolean
}

export const SYSTEM_TASKS: readonly SystemTask[] = [
  {
    id: 'morning',
    title: '晨间简报',
    rhythm: '每天',
    about: '问候 + 今日焦点',
    explanation: '每天按你的时区送达；问候与今日焦点一起发出。',
    timeField: 'morningGreetingTime',
    usualTime: '06:00',
    switchField: 'enableMorningGreeting',
    isOnByItself: false,
    needsProactive: true,
  },
  {
    id: 'evening',
    title: '晚间复盘',
    rhythm: '每天',
    about: '复盘今天',
    explanation: '每天按你的时区送达；回顾今天做成了什么、哪里偏了、明日一件事。',
    timeField: 'eveningReviewTime',
    usualTime: '18:00',
    switchField: 'enableEveningReview',
    isOnByItself: false,
    needsProactive: true,
  },
  {
    id: 'diary',
    title: '自动整理日记',
    rhythm: '每天',
    about: '整理前一天的记录',
    explanation: '按你的时区整理前一天的记录；新账号默认凌晨 3 点。',
    timeField: 'autoDiaryTime',
    usualTime: '03:00',
    switchField: 'enableAutoDiary',
    isOnByItself: true,
    needsProactive: false,
  },
  {
    id: 'star',
    title: '星图洞察',
    rhythm: '每周一',
    about: '当周洞察',
    explanation: '每周一按你的时区生成当周洞察；从设定时刻起 3 小时内（当天）补跑，不发消息、只在星图里更新。',
    timeField: 'starInsightTime',
    usualTime: '09:00',
    switchField: 'enableStarInsight',
    isOnByItself: true,
    needsProactive: false,
  },
]
