/** 讲个笑话 · 再来一个 */
import { POLITE } from './phrases.ts'
import { says, type Hearing, type Wish } from './Wish.ts'

/**
 * The wording itself is the key: `tell` skips jokes whose full text is among the answers. Once all
 * six are told, the count of answers picks one, so 8 answers give index 9 % 6 = 3.
 */
const JOKES = [
  '蜗牛搬家，邻居跑来问要不要帮忙。它说：不用，已经到了。',
  '番茄和黄瓜赛跑。番茄回头喊：快点呀！黄瓜说：你别急，脸都急红了。',
  '冰箱跟我说：你一天来看我八回，什么也不拿，是不是喜欢我？',
  '鱼问鱼：你今天怎么没精神？它说：昨晚又没合眼。',
  '我问闹钟：你每天叫我，不烦吗？它说：烦什么，反正你也不听。',
  '雨伞说：晴天你把我忘在家里，雨天你把我忘在车上，我到底哪里不好？',
] as const

/** Another one than before, as long as there are any. */
const tell = ({ answers }: Hearing) =>
  says(JOKES.find((joke) => !answers.includes(joke)) ?? JOKES[(answers.length + 1) % JOKES.length]!)

export const jokeWishes: readonly Wish[] = [
  {
    heard: new RegExp(
      `(?:^|[，,。！!])${POLITE}(?:会|听|有没有什么|有什么)?[讲说来听]?(?:[一几两]?[个段点些])?冷?(?:笑话|段子|好笑的|逗我[笑开])(?!.*了$)`,
    ),
    lead: tell,
  },
  {
    // 再来一个
    heard: /^(?:[^，,。]{0,6}[，,])?(?:哈|嘿)*(?:(?:再|换|还有)[^，。]{0,4}|不好笑|还要|下一个)[吗吧呀。!！?？]*$/,
    // Only right after a joke does 再来一个 ask for another.
    lead: (hearing) => (JOKES.some((joke) => joke === hearing.question) ? tell(hearing) : undefined),
  },
]
