/**
 * Features of the app that can be locked until the user has enough growth points. This server only locks one if the
 * user types the scene word `#lock`.
 */

export interface Skill {
  id: string
  name: string
  icon: string
  tagline: string
  description: string
  route: string
}

const skill = (id: string, name: string, icon: string, route: string, tagline: string, description: string): Skill => ({
  id,
  name,
  icon,
  route,
  tagline,
  description,
})

export const SKILLS: readonly Skill[] = [
  skill('digest', '日报', '📰', '/daily-digest', '每天一页，几分钟看完', '每天挑一本书，或者岚汐记里的一个角落。'),
  skill('habits', '打卡', '✅', '/p/habits', '小事每天做一点', '给想养成的习惯定个节奏，连续的日子会自己说话。'),
  skill('finance', '记账', '💰', '/p/finance', '一句话记一笔', '说一句花了什么，小汐替你归类，月底看得清楚。'),
  skill(
    'scheduled-tasks',
    '定时任务',
    '⏰',
    '/scheduled-tasks',
    '到点替你去做',
    '把每天每周都要做的事交给小汐，到时间她自己去办。',
  ),
  skill(
    'graph',
    '星图',
    '🌌',
    '/profile/graph',
    '看见记录之间的线',
    '人、事和念头连成一片星空，你会发现它们怎样相互照亮。',
  ),
  skill('map', '足迹地图', '🗺️', '/map', '走过的地方都亮着', '有地点的随记和照片落在地图上，一眼看见去过哪里。'),
  skill('workout', '训练', '💪', '/workout', '跟着节奏动起来', '按计划一步步练，组数和休息都替你数着。'),
  skill('health', '健康数据', '❤️', '/health', '身体的近况', '步数、睡眠和心率放在一起看，知道最近过得怎么样。'),
  skill('mindfulness', '放松', '🌿', '/mindfulness', '几分钟，回到呼吸', '跟着呼吸慢下来，睡前或忙完之后都合适。'),
  skill('white-noise', '白噪音', '🌧️', '/p/white-noise', '雨声、海浪、炉火', '挑几种声音混在一起，专注或入睡时放着。'),
]
