/** What 小汐 says to a feeling, to a question of one's own life, and to good manners. */
import { ADVICE } from './advice.ts'
import type { Answer } from './Answer.ts'
import { AT_PLAY_AND_WORK } from './atPlayAndWork.ts'
import { GOOD_TIMES } from './goodTimes.ts'
import { HARD_TIMES } from './hardTimes.ts'
import { HEALTH } from './health.ts'
import { LOW } from './low.ts'
import { GOOD_NIGHT, MANNERS } from './manners.ts'
import { OF_ITSELF } from './ofItself.ts'

export const IN_DANGER: Answer = {
  about:
    /不想活|活够了|死了(?:算了|就?(?:好|轻松|干净)了)|不如死|跳楼|跳下去|割腕|我?[真好就]?想消失|没有我[^，,。]{0,4}更好|想死(?!我|你)|自杀|自残|轻生|活不下去|活着[真好太挺也都很]*(?:没[有啥什么]*(?:意思|意义|劲|用)|累)|不想醒过?来|结束(?:自己的)?生命/,
  texts: [
    '谢谢你告诉我。这种时候不要一个人扛着：现在就给信得过的人打个电话，或者拨 12356，那里有人听你说。要是马上有危险，请打 120 或 110。',
    '我听见了，你现在很难。请先别一个人待着，去有人的地方，或者拨 12356，会有人陪你说话。要是马上有危险，请打 120 或 110。',
  ],
  isNoYes: true,
  isSad: true,
  isGrief: true,
}

/** The first that fits answers. */
export const ANSWERS: readonly Answer[] = [
  ...OF_ITSELF,
  ...LOW,
  ...HEALTH,
  GOOD_NIGHT,
  ...AT_PLAY_AND_WORK,
  ...ADVICE,
  ...HARD_TIMES,
  ...GOOD_TIMES,
  ...MANNERS,
]
