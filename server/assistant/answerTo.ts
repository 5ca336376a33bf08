/** What 小汐 says where nothing is asked for, or nothing that it can do. */

interface Answer {
  about: RegExp
  texts: string[]
  /** Words that it has an answer to. */
  suggestions: [string, string]
}

/** The app says this by itself, when somebody's first chat is about a goal. Its title may speak of sleep, or of a sum. */
export const SHARED_GOAL = /分享了一个目标：/

const ANSWERS: Answer[] = [
  {
    about: SHARED_GOAL,
    texts: ['一步一步来，先做最小的那一步就好。'],
    suggestions: ['今天有点累', '今天有什么安排'],
  },
  {
    about: /累|困|疲惫|没精神|加班/,
    texts: [
      '听起来今天耗了不少力气。先喝口水，把肩膀放下来，剩下的事可以晚一点再想。',
      '辛苦了。今晚就少做一件事吧，把这件事留给明天精神更好的你。',
    ],
    suggestions: ['有点睡不着', '谢谢你'],
  },
  {
    about: /难过|伤心|想哭|委屈|焦虑|烦|压力|孤单/,
    texts: [
      '嗯，我在。不用急着想清楚，先做一件让自己舒服一点的小事。',
      '这种感觉确实不好受。先别急着解决它，慢慢呼一口气。',
    ],
    suggestions: ['还是有点烦', '谢谢你'],
  },
  {
    about: /开心|高兴|太好了|成功|终于|通过了|好消息/,
    texts: [
      '真好，隔着屏幕都替你高兴！在随记里记一笔吧，过几个月再翻到会很甜。',
      '值得庆祝一下！这一路你自己最清楚有多不容易。',
    ],
    suggestions: ['谢谢你', '今天有什么安排'],
  },
  {
    about: /睡|晚安|失眠/,
    texts: ['那就把今天放在这里吧，没做完的留给明天。晚安，做个轻一点的梦。'],
    suggestions: ['晚安', '有点睡不着'],
  },
  {
    about: /早上好|早安|^早/,
    texts: ['早呀！今天感觉怎么样？'],
    suggestions: ['今天很开心', '还有点困'],
  },
  {
    about: /谢谢|感谢|多谢/,
    texts: ['不客气，能帮上忙就好。', '跟我不用这么客气，随时叫我。'],
    suggestions: ['晚安', '今天有什么安排'],
  },
  {
    about: /你好|您好|在吗|^hi|^hello|^嗨/i,
    texts: ['在呢。今天过得怎么样？', '你好呀，我是小汐。待办、记账、日记、目标，说一句就好。'],
    suggestions: ['今天很开心', '有点累'],
  },
]

/** It may hold a word of feeling, whose answer would sound like a yes. */
const WISH = /^(?!.*谢).*(?:请|(?:提醒|帮|叫|给)我|能不能|成功了吗)/s
/** Whoever tells more asks for more than a kind word. */
const MOST_LETTERS = 60

/** Somebody may have asked for something: what sounds like a yes would be believed. */
const OTHERWISE = ['这句话我没听懂，什么也没有做。', '这件事我还不会，什么也没有做。']
const CAN_DO = [
  ['明天下午三点提醒我取快递', '今天有什么安排', '午饭花了 26 元'],
  ['推荐一段睡前冥想', '专注 25 分钟', '这个月花了多少'],
]

interface Answered {
  text: string
  suggestions?: [string, string]
  /** What would have worked, where nothing was understood. */
  choices?: string[]
}

/** The same words in the same chat get another answer the next time. */
export function answerTo(text: string, turn: number): Answered {
  const isTalk = text.length <= MOST_LETTERS && !WISH.test(text)
  const found = ANSWERS.find(({ about }) => (isTalk || about === SHARED_GOAL) && about.test(text))
  const pick = <T>(all: readonly T[]) => all[turn % all.length]!
  if (!found) return { text: pick(OTHERWISE), choices: pick(CAN_DO) }
  return { text: pick(found.texts), suggestions: found.suggestions }
}
