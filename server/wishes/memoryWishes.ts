/** 记住我对花生过敏 · 你记得我什么 */
import { remember, reviewMemories, tellMemories } from '../tools/memoryTools.ts'
import { recall } from '../tools/recallTools.ts'
import { EDGES, POLITE } from './phrases.ts'
import { readTasks } from './readTasks.ts'
import { readWhen } from './readWhen.ts'
import { does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

const ASK_MEMORY = '要我记住什么？一句话告诉我就好。'

const FORMS: readonly RegExp[] = [
  new RegExp(`^${POLITE}(?:一定|永远|长期)*记住(?:一下)?(?!了)([^]*)$`),
  new RegExp(`^([^]+?)[，,。\\s]${POLITE}(?:一定|永远|长期)*记住(?:一下|了|哦|啊|吧|这个|这一?点)*[。!！~\\s]*$`),
  new RegExp(`^(?!我)${POLITE}(?:记得|别忘了?|不要忘记)(我(?!们)[^]*)$`),
]
const THIS = /^这(?:个|些|件事|一?点)?$/

function keep(hearing: Hearing): Reply | undefined {
  const { text, clock, earlier } = hearing
  const found = FORMS.map((form) => form.exec(text)?.[1]).find((words) => words !== undefined)
  if (found === undefined || /[?？]|[吗么呢]$|多少|什么|几[个条件]/.test(text)) return undefined
  const words = found.replace(EDGES, '')
  if (!words || /^(?:一|几)(?:件|些|个|点)[^，。]{0,3}$/.test(words)) return says(ASK_MEMORY)
  // 记住明天三点开会
  const isSoon = readWhen(words, clock).time || /明天|后天|下个?[周月]/.test(words)
  if (isSoon && !/^\s*[：:]/.test(found) && !/是|每|生日|纪念|习惯|喜欢|一般|通常/.test(words))
    return readTasks({ ...hearing, text: `待办：${words}` })
  return does(remember, { content: THIS.test(words) ? (earlier[0] ?? words) : words })
}

export const memoryWishes: readonly Wish[] = [
  {
    // 叫我起床 is no name.
    heard: /^((?:以后|你可以|你就)(?!.*(?:起|醒|[?？吗])))?叫我/,
    lead: ({ text, question }, [, isName]) =>
      isName || question === ASK_MEMORY ? does(remember, { content: text }) : undefined,
  },
  {
    heard: /要记住的是[：:]\s*([^]*)$|^想让你更懂我：先问我/,
    lead: (_, [, words]) => (words ? does(remember, { content: words }) : says(ASK_MEMORY)),
  },
  { heard: /(?:回顾|梳理|整理|检查)[^。]{0,12}长期记忆/, lead: () => does(reviewMemories, {}) },
  {
    heard:
      /你(?:都|还)*(?:记得|记住了?|知道|了解)(?:关于)?我?(?:的)?(?:些|什么|啥|哪些|多少)|你还?(?:记得|了解|认识)我(?:吗|么)/,
    lead: () => does(tellMemories, {}),
  },
  {
    heard: /^你?还?记得(我(?!们)[^，。]{2,20}?)(?:[吗么嘛][?？]?|[?？])$/,
    lead: (_, [, question]) => does(recall, { question: question! }),
  },
  { heard: /记住|记得|忘/, lead: keep },
  {
    after: ASK_MEMORY,
    lead: (_, [words = '']) => does(remember, { content: words }),
  },
]
