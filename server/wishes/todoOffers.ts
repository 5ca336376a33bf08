/** 明天下午三点开会: nobody has asked for a todo, but one may be wanted. */
import { quoted } from '../steward/wording.ts'
import { nameOfDay } from '../tools/nameOfDay.ts'
import { createTodo, createTodos } from '../tools/todoTools.ts'
import { toBuy } from './byGist/todoName.ts'
import { findNamed } from './findTodos.ts'
import { asMeant } from './listenTo.ts'
import { DAY, HOUR, PART_OF_DAY, PART_OF_HOUR } from './phrases.ts'
import { tasksOf, type Told } from './readTasks.ts'
import { inSameHalf, readWhen } from './readWhen.ts'
import { isAction, VERBS } from './splitTasks.ts'
import { asks, does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

/**
 * This is also the mark by which accept(), offered() and the first wish below recognise an offer,
 * so it has to stay at the very end of the question.
 */
const OFFER = '要放进待办吗？'

/** What is told of a day to come, or asked about it. */
const NO_PLAN =
  /了|[?？]|我(?![妈爸爷奶姥弟妹哥姐老儿女])|[你他她]|什么|怎么|啥|几|哪|谁|吗|呢|[下有]雨|[下有]雪|晴|放假|紧张|累|烦|改[到成]|提醒|[这那]个|被|差点|好像|可能|估计|不想|不用|再说|又|正在|隔壁|邻居|老.去|(?<!去)看看|不是|[好真太]/
/** These are no deeds of a day, though they begin like one. */
const NO_DEED =
  /^(?:[换调放移]|改(?![简论稿作方合文图代报])|还(?!书|钱|款|给|信用|车)|学(?:校|期|费|生)|打(?:雷|折|算|扰)|发(?:工资|奖金|薪|现|烧)|看(?:来|见|样)|开(?:心|始|学)|写得|跑得|约等|收[入成获])/
/** 晚上和小李吃火锅 */
const COMPANY = new RegExp(
  `^(?:${PART_OF_DAY}|下班|放学|回家|路上|顺便|顺路|要|得)*(?:[和跟陪带约到][^，,]{1,8}?(?=[${VERBS}]))?`,
)
/**
 * These are plans without a leading verb: somebody coming to deliver or repair, going over a draft
 * with others, or a title that ends in the name of an event.
 */
const EVENT =
  /^.{2,8}来[送修装收取拿看接安换].{1,6}$|^(?:[和跟].{1,6})?对(?:方案|需求|稿|账)|(?:会|会议|考试|复试|面试|笔试|体检|复查|复诊|牙医|疫苗|聚餐|聚会|约会|婚礼|喜酒|培训|上课|的课|值班|航班|飞机|火车|高铁|演唱会|比赛|答辩|生日|出差|团建|讲座|搬家|加班|自习|手术|截止|到期|年会)$/

/** 1月6号上午9点20，华西医院心内科: told as in a calendar. */
const ENTRY = new RegExp(`^(?:${DAY})(?:${PART_OF_HOUR})?${HOUR}[，,\\s]`)

/** Only what is plainly the user's own plan: a story with a day in it is none. */
function plansOf(hearing: Hearing): Told[] | undefined {
  const { text, clock, today } = hearing
  // 晚上收摊回家，孩子已经睡了
  if (/已经[^，,]*了/.test(text)) return undefined
  const isPlan = ({ title, date, time }: Told) => {
    // One title that is too long or sounds like a tale, a question or a feeling rejects the whole
    // text, as every title has to pass.
    if (title.length > 24 || NO_PLAN.test(title) || NO_DEED.test(title)) return false
    const isToCome =
      (date ?? today) > today ||
      (time
        ? clock.at(today, time) > Date.now()
        : /要|得去|晚上|傍晚|下班|放学|待会|等会|一会儿|^[买取交寄缴][^不得过完好]{1,7}$/.test(text))
    return isToCome
  }
  const tasks = tasksOf({ ...hearing, text: `待办：${text}` })
  // 周六早上7点，青龙湖，拍鸟 is one thing.
  const isEntry = ENTRY.test(text)
  // Later parts with an hour of their own are separate appointments. Without one they belong to
  // the entry: 青龙湖 and 拍鸟 are joined into one title under the first day and hour.
  const isOne = isEntry && tasks?.slice(1).every(({ time }) => !time)
  const told = isOne ? [{ ...tasks![0]!, title: tasks!.map(({ title }) => title).join('，') }] : tasks
  const isDeed = ({ title }: Told) =>
    isAction(title.replace(COMPANY, '')) || title.split(/[，,\s]/).some((part) => EVENT.test(part)) || isEntry
  // Among appointments others may come: 九点对方案，两点客户来
  const isOwn = told && (told.every(isDeed) || (told.some(isDeed) && told.every(({ time }) => time)))
  if (isOwn && told.every(isPlan)) return told
  // 下周五公司年会，要准备节目
  const [first = '', ...others] = text.split(/[，,。]/)
  // 礼拜天老同学聚会，来了九个人
  const isOver = !/[下明后]|要|得/.test(first) && others.some((clause) => /(?<!要[^，,]*)了/.test(clause))
  // The second pass ends by itself, since the first clause has no comma or full stop left to split
  // at.
  return others.length && !isOver && !/[他她]/.test(text) ? plansOf({ ...hearing, text: first }) : undefined
}

/**
 * The text is also a key: offered() builds it again and compares it with past answers. It must
 * depend on nothing but the plans and today's date.
 */
function questionOf(told: readonly Told[], today: string): string {
  const shown = told.slice(0, 3).map(({ title, date = today, time }) => {
    const when = [date > today && nameOfDay(today, date), time].filter(Boolean).join(' ')
    return `${when}${quoted(title)}`
  })
  return `${shown.join('、')}${OFFER}`
}

/**
 * Needs at least one plan, since the first is taken unchecked.
 */
const keepAll = (told: readonly Told[]): Reply =>
  told.length > 1 ? does(createTodos, { todos: [...told] }) : does(createTodo, told[0]!)

const STILL_OPEN = 6

/** What was offered of late, the latest first. */
function offered(hearing: Hearing): Told[][] {
  // Offers are not stored but worked out again from the user's earlier words. An answer whose
  // plans cannot be rebuilt, perhaps because their hour has passed, keeps its place as an empty
  // list, so the first entry is still the latest offer.
  const plans = hearing.earlier.flatMap((words) => [plansOf({ ...hearing, text: asMeant(words) }) ?? []])
  return hearing.answers
    .slice(0, STILL_OPEN)
    .filter((answer) => answer.endsWith(OFFER))
    .flatMap((answer) => [plans.find((told) => told.length && answer.endsWith(questionOf(told, hearing.today))) ?? []])
}

/** 放进待办 · 床单那个也放进去 */
const ACCEPTED =
  /^(?:好的?|嗯+|要的?|可以|行|还是|那(?![个件条些])就?)?[，,]?(?:把|将)?(.{0,12}?)(?:[这那][个件条些])?(也|都)?(?:一起|就|给我|帮我)*((?:[放加记写]|安排)(?:进去|上去|[进到入在]?(?:我的)?(?:待办|日程|清单)[里中]?去?|下来|一下|上|(?=吧)))?[吧呀啊。!！~]*$/

function accept(hearing: Hearing, [, name = '', also, where = '']: readonly string[]): Reply | undefined {
  // "好" and "记一下" answer only what was just asked.
  const isAnswer = hearing.question.endsWith(OFFER)
  // When something else was asked in between, 好 is not enough; the words must say where to put it,
  // as 放进待办 or 放进去 does.
  if (!isAnswer && !/去|待办|日程|清单/.test(where)) return undefined
  if (name && !where) return undefined
  const stands = hearing.todos()
  // Title and date together decide, so the same title on another day is still new.
  const isNew = ({ title, date = hearing.today }: Told) =>
    !stands.some((todo) => todo.title === title && todo.date === date)
  const offers = offered(hearing)
  const open = offers.map((told) => told.filter(isNew)).filter(({ length }) => length)
  // A name is sought in all recent offers, and 也 takes the latest that still has something new.
  // Otherwise only the latest offer counts: if it was kept already, 放进待办 does not reach back to an
  // older one.
  const meant = name ? findNamed(open.flat(), `${name}那个`) : also ? open[0] : offers[0]?.filter(isNew)
  if (meant?.length) return keepAll(meant)
  // An unknown name is left to other wishes; the answers below fit only words without a name.
  if (name) return undefined
  return says(offers.length ? '已经在待办里了。' : '想放哪件事？连着日子一起说，我就放进待办。')
}

/** Comes before all that keeps a text: 嗯，记上吧 */
export const acceptedOffer: Wish = { heard: ACCEPTED, lead: accept }

export const todoOffers: readonly Wish[] = [
  {
    // 改到三点吧: what was offered is wanted, but otherwise.
    after: OFFER,
    lead(hearing) {
      const { text } = hearing
      if (/不.{1,5}了|算了|取消/.test(text)) return says('好，那就不放。')
      const [, to = ''] = /^(?:那就?|要不)?(?:改|换)(?:到|成|为)(.{1,16}?)吧?[。!！?？]*$/.exec(text) ?? []
      const [[plan, ...others] = []] = offered(hearing)
      // Only an offer of a single plan can be changed this way, as with several it is open which
      // one the new time is for.
      if (!plan || others.length) return undefined
      const { day = plan.date, time, about } = readWhen(to, hearing.clock, plan.date)
      const at = time ? inSameHalf(time, to, plan.time) : (about ?? plan.time)
      // The end is kept only while it lies after the new start: 14:00 to 16:00 moved to 15:00
      // still ends at 16:00, but moved to 17:00 it has no end.
      const endTime = at && plan.endTime && plan.endTime > at ? plan.endTime : undefined
      return day !== plan.date || at !== plan.time
        ? does(createTodo, { title: plan.title, date: day, time: at, endTime })
        : undefined
    },
  },
  {
    // 冰箱里鸡蛋没了
    isOffer: true,
    heard: /[没完光底少剩够]/,
    lead({ text }) {
      const title = toBuy(text)
      // Nothing is created yet. The question goes out with the creation beside it in `wanted`, as
      // in the wish below.
      return title
        ? { ...asks(`${quoted(title)}${OFFER}`, ['放进待办', '不用了']), wanted: does(createTodo, { title }) }
        : undefined
    },
  },
  {
    // 明天下午三点开会
    isOffer: true,
    heard: /^[^]{2,60}$/,
    lead(hearing) {
      const told = plansOf(hearing)
      return told && { ...asks(questionOf(told, hearing.today), ['放进待办', '不用了']), wanted: keepAll(told) }
    },
  },
]
