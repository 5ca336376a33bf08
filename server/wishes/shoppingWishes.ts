/** 列个购物清单：鸡蛋、酱油 · 再加一包盐 · 购物清单里有什么: each thing is a todo, to be ticked off in the shop. */
import { createTodo, createTodos, tellOpen } from '../tools/todoTools.ts'
import { lastNaming } from './findTodos.ts'
import { EDGES, POLITE } from './phrases.ts'
import { readWhen } from './readWhen.ts'
import { does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

const LIST =
  '(?:清单|(?:购物|采购|买菜|超市|买东西的?|要买的|行李|出差|旅行|出游|年货|进货|补货|备货)(?:清单|列表|单子?)|[列拉开][一个张份]*(?:要[买带]的?)?(?:东西的?)?单子?)'
/** 缺货的记一下：生料带，角阀 · 缺啥货来着 */
const LACKING = '缺(?:货的?|的|了?(?:啥|什么|哪些)货?)'
const TO_TAKE = /要带|露营|出差|旅[行游]|行李|出游|出门|回老家/
/** 先列这些：胖大海、金银花 */
const THESE = '[列记](?:一?下|着|上)?(?:这(?:些|[几两三四五]?[样个件种]))?(?:东西)?[：:，,](?=[^，,]*、)'
const THINGS = '要买什么？用顿号隔开就好。'

/**
 * Tried in order, and the first match supplies the things. The last form may capture nothing, as
 * in 列个购物清单, which leads to the question THINGS.
 */
const FORMS: readonly RegExp[] = [
  /(?:[要得][买带]|我去?[买带](?=的[：:])|缺(?=的))(?:的(?:东西|货)?)?(?:有|是)?[：:，,]([^]+)$/,
  new RegExp(`^${POLITE}先?${THESE}([^]+)$`),
  new RegExp(`^${POLITE}${LACKING}[^，,。：:]{0,10}记[^，,。：:]{0,3}[：:，,]([^]+)$`),
  new RegExp(`^(?:把)?([^]+?)(?:加|放|写|记)(?:到|进|在|入)(?:我的)?${LIST}(?:里|上|中)?[吧。!！~]*$`),
  new RegExp(`${LIST}(?:里|上)?(?:再|帮我|给我|也)*(?:加|添|记)?(?:上|一下|个)?[：:，,。\\s]*([^]*)$`),
]
const MORE = new RegExp(`^${POLITE}(?:还有|还要|加上|加|添|买|来)(?:上|个)?([^，,。]{1,12})$`)
const NO_LIST = /[?？]|[吗呢]$|什么|哪些|啥|了$|给了|发来|收到|看到|[他她]/

function keepThings({ clock, text }: Hearing, words: string, asked?: string, usual?: string): Reply | undefined {
  // A day beside the things wins, then one elsewhere in the sentence, then `usual`.
  const { day = readWhen(text, clock).day ?? usual, rest } = readWhen(words, clock)
  // 和 and 跟 split only if at least two characters follow: 鸡蛋和酱油 gives two things, 盐和糖 stays one.
  const things = rest
    .split(/[、，,。；;\n]+|还有|以及|[和跟](?!.{0,1}$)/)
    .map((thing) => thing.replace(EDGES, '').replace(/^(?:再|还|要|得|去|买)+(?=.)|[吧啦]$/g, ''))
    // 周末露营 炭 烧烤架: the first says what for.
    .filter((thing) => thing && !new RegExp(`^(?:${TO_TAKE.source})$`).test(thing))
  const isBare = new RegExp(`^${POLITE}先?${THESE}`).test(text)
  // 出差要带：充电器、牙刷 becomes 带充电器 and 带牙刷. A bare 先列这些 gets no verb, and anything else is to be bought.
  const verb = asked ?? (TO_TAKE.test(text) ? '带' : isBare ? '' : '买')
  // One piece over 30 characters is taken as a sign that this is prose, so the whole sentence is
  // refused.
  if (!things.length || things.some(({ length }) => length > 30)) return undefined
  const [only = '', ...others] = things
  if (!others.length) return does(createTodo, { title: `${verb}${only}`, date: day })
  return does(createTodos, { todos: things.slice(0, 30).map((thing) => ({ title: `${verb}${thing}`, date: day })) })
}

/** 待产包还差产褥垫、吸管杯 · 年货还没买齐，差瓜子、糖: what belongs together stays in one todo, under its name. */
const LACKS =
  /^(?:我们?|家里|店里|现在|目前)*([^，,。：:、\d我]{2,8}?)(?:里面?|那边)?(?:现在|目前|就|还|也|都|没(?:买|准备|收拾|备)[齐全好完]|[，,])*[差缺](?:的(?:是|有)?|了|着|点)?[：:，,]*((?![了的])[^，,。：:、]{1,12}(?:[、和][^，,。：:、]{1,12})+)(?:没[买带拿准])?[备了]*[。！!]*$/
/** 待产包现在还缺哪几样 */
const ASKS_LACKING = /(?:[差缺剩少]|没买|没带|没准备|要[买带]).{0,3}(?:哪|什么|啥|几样|多少)/

/**
 * Such words are no name for a group: they say who, when or that something is to be bought.
 */
const TO_BUY = /买|^(?:我们?|今天|家里|店里|周末)$/

/** What stands under a name of its own, if the words speak of it. */
const listNamed = ({ todos }: Hearing, words: string): string | undefined =>
  todos()
    .flatMap(({ title }) => /^([^：]{2,8})：/.exec(title)?.[1] ?? [])
    // 手工课材料 is meant by 手工课, too.
    .find((name) => words.includes(name.length > 3 ? name.slice(0, 3) : name))

export const lackWishes: readonly Wish[] = [
  {
    heard: ASKS_LACKING,
    lead(hearing, [said = '']) {
      const about = said && listNamed(hearing, hearing.text)
      return about ? does(tellOpen, { about }) : undefined
    },
  },
  {
    // 钓鱼的东西：蚯蚓、浮漂，明早带上 · 年审要带的：身份证、执照，还有健康证
    heard:
      /^([^，,。：:、]{2,12}?)(?:要?(?:[用带交备]|准备|提供)的(?:东西|材料|证件|资料)?|的(?:东西|材料)|里面?[要得]?[放装带]的?(?:东西)?)(?:有|是)?[：:]([^，,。：:]+、[^，,。：:]+(?:[，,](?:还有|以及|和)[^，,。：:]{1,12})*)(?:[，,]([^，,。]{0,8}带)[上着]?)?$/,
    lead({ clock }, [, name = '', things = '', last = '']) {
      const { day, rest } = readWhen(name, clock)
      const title = rest.replace(EDGES, '').replace(/^我(?![妈爸家们])/, '')
      // 明天要带的：身份证、户口本
      if (title.length < 2 || TO_BUY.test(title)) return undefined
      // The full-width colon is what listNamed() looks for, after a name of two to eight
      // characters. A day in the closing clause beats one in the name: 钓鱼的东西：蚯蚓、浮漂，明早带上 is dated
      // tomorrow.
      return does(createTodo, { title: `${title}：${things}`, date: readWhen(last, clock).day ?? day })
    },
  },
  {
    heard: LACKS,
    lead: (hearing, [, name = '', things = '']) => does(createTodo, { title: `${name}：${things}` }),
  },
]

export const shoppingWishes: readonly Wish[] = [
  {
    heard: new RegExp(
      `${LIST}|(?:什么|啥|哪些)(?:东西)?没买|还要买(?:什么|啥|哪些)|记一?下?[要得]买的|(?:[要得][买带]|我去?[买带](?=的[：:])|缺(?=的))(?:的(?:东西|货)?)?(?:有|是)?[：:]|^${POLITE}先?${THESE}|^${POLITE}(?:店里|家里)?${LACKING}(?:[^，,。：:]{0,10}记一?下|了?来着|(?<=货)$)`,
    ),
    // A question with 什么, 哪些 or 啥 lists the open things to buy, and other sentences caught by
    // NO_LIST get no reply. An empty list is shown if the user asks to see it, otherwise THINGS is
    // asked.
    lead(hearing) {
      const { text } = hearing
      if (NO_LIST.test(text)) return /什么|哪些|啥/.test(text) ? does(tellOpen, { about: '买' }) : undefined
      const words = FORMS.map((form) => form.exec(text)?.[1]).find((found) => found !== undefined) ?? ''
      if (!words && /看|打开|给我/.test(text)) return does(tellOpen, { about: '买' })
      return keepThings(hearing, words) ?? says(THINGS)
    },
  },
  {
    // 年夜饭要准备：鱼、虾
    heard:
      /^[^，,。：:、]{0,14}?(买|带|准备|补|进|交|备)(?:[齐点些好的]|东西|货|先|[记列]着|一?下|上)*(?:有|是)?[：:]([^，,。：:]+、[^，,。：:]+)$/,
    lead: (hearing, [said = '', verb = '', things = '']) =>
      /提醒|[他她]|目标/.test(said) ? undefined : keepThings(hearing, things, verb === '补' ? '买' : verb),
  },
  { after: THINGS, lead: (hearing) => keepThings(hearing, hearing.text) },
  {
    heard: MORE,
    lead(hearing, [said = '', thing = '']) {
      // 再加个保温杯, after 准备毛巾
      const [, title = '', verb = ''] = /「((买|带|准备)[^」]*)」/.exec(lastNaming(hearing)) ?? []
      if (!verb || NO_LIST.test(said) || /\d|元|块/.test(said)) return undefined
      const day = hearing.todos().find((todo) => todo.title === title)?.date
      return keepThings(hearing, thing, verb, day)
    },
  },
]
