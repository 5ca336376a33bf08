/** What 小汐 says where it does nothing, or knows nothing. */

/** What most people begin with. */
export const FIRST_WISHES = ['明天下午三点提醒我取快递', '午饭花了 26 元', '今天有什么安排']

/** Sentences that work, near what was asked for. */
export const NEAR: readonly [RegExp, readonly string[]][] = [
  [/日记|随记|笔记/, ['写日记：今天风很大', '记一下，楼下的桂花开了', '整理今天的日记']],
  [/记账|账单|花销|开销|花了|工资|收入|支出|预算/, ['午饭花了 26 元', '工资到账 8000 元', '这个月花了多少']],
  [/主题|壁纸|背景|界面|皮肤|深色|浅色|[红蓝绿紫黑白]色/, ['换成深色', '换成绿色的主题', '撤销换肤']],
  [/声音|音乐|[听放首]歌|白噪音|播放/, ['放点雨声', '说慢一点', '推荐一段睡前冥想']],
  [/专注|番茄钟|计时|倒计时/, ['专注 25 分钟', '还剩多久', '放点雨声']],
  [/冥想|放松|拉伸|锻炼|健身/, ['推荐一段睡前冥想', '来一套肩颈放松', '我想养成每天散步的习惯']],
  [/习惯|打卡|目标|计划|plan/i, ['我想养成每天喝水的习惯', '定个目标：三个月读完 12 本书', '今天有什么安排']],
  [/照片|文件|资料|搜索?|找一?下/, ['找一下上周的日记', '找一下海边的照片', '我有哪些日记']],
  [/提醒|闹钟|日程|安排|待办/, ['明天下午三点提醒我取快递', '每天早上八点提醒我喝水', '今天有什么安排']],
]

const together = (openings: readonly string[], endings: readonly string[]) =>
  endings.flatMap((ending) => openings.map((opening) => `${opening}，${ending}。`))
const NOTHING_DONE = ['什么也没有做', '所以先没动', '没敢替你乱做']
/** Somebody may have asked for something: what sounds like a yes would be believed. */
export const NOT_UNDERSTOOD = together(
  ['这句话我没听懂', '这句我没弄明白', '这句我没跟上', '我没太明白这句'],
  NOTHING_DONE,
)
export const NOT_ABLE = together(
  ['这件事我还不会', '这个我眼下还做不了', '这件事我帮不上手', '这个我还没学会'],
  NOTHING_DONE,
)
export const NO_ANSWER = together(
  ['这个我答不上来', '这个我答不了', '这我还真不知道', '这个我没有把握'],
  ['说错了反而误事', '不想随便说一个给你', '不敢往下编'],
)
