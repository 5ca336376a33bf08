/** Whether the rows of the table have read the words rightly. */
import { type Gist } from '../../gist/gistOf.ts'
import { inDigits } from '../../plugins/finance/readAmounts.ts'
import { quoted } from '../../steward/wording.ts'
import { readDebt } from '../../tools/debtTools.ts'
import { noteProgress } from '../../tools/goalTools.ts'
import { createBill } from '../../tools/moneyTools.ts'
import { TIMES } from '../habitWishes.ts'
import { comesAgain } from '../readRepeat.ts'
import type { Told as Task } from '../readTasks.ts'
import { readWhen } from '../readWhen.ts'
import { usualHour } from '../usualHour.ts'
import { type Deed, type Hearing, type Reply } from '../Wish.ts'
import { offer } from './offers.ts'
import { isDose } from './planning.ts'
import { isListed } from './readList.ts'
import { ASKS_TO_REMIND, clausesOf, partsOf, IS_DUE, isThing, isTimedApart, NAMES_DAY, NAMES_HOUR } from './readPlan.ts'
import { IS_MONEY, SURE, LIKELY, NEAR, SHORT, HARDLY } from './shares.ts'
import { EACH } from './striving.ts'
import { toBuy } from './todoName.ts'
import { WAYS, leadBy } from './ways.ts'

/** Done at once, and gone: 现在要看书了，四十分钟，到时间叫我休息 */
const AT_ONCE = /^(?:focus|calm|workout|sound|look|voice|manner)$/
/** What is kept word for word may sound like anything. */
const IS_KEPT = /remember|jotting|diary/

function isMisread({ deeds = [] }: Reply, gists: readonly Gist[], least = HARDLY): boolean {
  if (!deeds.length) return true
  const fits = ({ name }: Gist) => deeds.every(({ tool }) => WAYS[name]?.tools.test(tool.name))
  return gists.reduce((sum, each) => sum + (fits(each) ? each.share : 0), 0) < least
}

/** 湿巾没了要买，还有明天得带裤子 */
const HAS_MORE = /[，,。、\s](?:还有|另外|再就是|还[要得]|再去?[买带拿取洗交办])/

/** What is left of a request is no name: 这回你就 */
function isGarbled({ tool, input }: Deed, words: string): boolean {
  const { title, todos = [], content } = input as { title?: string; todos?: { title: string }[]; content?: string }
  if (content) return content.length < words.length / 2
  const titles = [title ?? [], ...todos.map((each) => each.title)].flat()
  if (titles.some((each) => /^也?[帮替]我|怕睡过|得就起|(?:提前|改)到了?$/.test(each))) return true
  if (Object.values(input as object).some((each) => /^(?:给我)?看(?:看|一?下)$/.test(String(each)))) return true
  return tool.name.startsWith('create_') && titles.some((each) => !isThing(each))
}

/** 二四六早上六点跑步喊我 comes again. */
const isOnce = ({ tool }: Deed, { text }: Hearing) => /^create_todos?$/.test(tool.name) && comesAgain(text)

/** 提前一天, 头天: what is to come and its reminder stand as two. */
const IS_AHEAD = /提[前早]|[前头]一?天/

/** 4月6日复诊 · 14:00 开会: the reminder of what stands already. */
const IS_EARLIER = /^(?:\d+月\d+日|\d\d:\d\d)/
const isEarlier = ({ input }: Deed) => IS_EARLIER.test((input as { title?: string }).title ?? '')

const LEAVES = /^俩?(?:出门|出发|动身|下楼|收拾|起床|就[行好]|走(?=$|[，,]))/
/** 高铁两点四十到，一点半喊我出门 is to ring once. */
function isRungTwice({ deeds = [] }: Reply, hearing: Hearing): boolean {
  const { todos = [] } = (deeds[0]?.input ?? {}) as { todos?: Task[] }
  const isSameDay =
    todos.length > 1 && todos.every(({ title, date, time }) => time && date === todos[0]!.date && title !== '起床')
  const asked = isSameDay ? partsOf(hearing, clausesOf(hearing.text)).filter(({ asks, time }) => asks && time) : []
  return asked.length === 1 && (!asked[0]!.title || LEAVES.test(asked[0]!.title))
}

/** The rows took the hour of a reminder for that of the event, overheard the day, or know only one of several things. */
function isHalfRead({ deeds = [] }: Reply, words: string): boolean {
  const [deed, ...more] = deeds
  if (HAS_MORE.test(words) || isListed(words) || deeds.some((each) => isGarbled(each, words))) return true
  if (!deed || more.length) return false
  const { title = '', date, time = '' } = deed.input as { title?: string; date?: string; time?: string }
  if (deed.tool.name === 'create_todo')
    return (
      isTimedApart(words) ||
      isDose(words) ||
      (!date && NAMES_DAY.test(words)) ||
      (!time && NAMES_HOUR.test(words)) ||
      // 睡觉前提醒我关窗
      (!time && words.search(ASKS_TO_REMIND) >= 0 && !!usualHour(words)) ||
      (/、.+、/.test(words) && !title.includes('、')) ||
      (IS_DUE.test(words) && !title.endsWith('前）')) ||
      // 今晚夜班，十一点要去巡楼
      (time < '12' && time > '06' && /今晚|夜班/.test(words)) ||
      (/\d月\d+日/.test(title) && !IS_EARLIER.test(title)) ||
      (IS_AHEAD.test(words) && words.search(ASKS_TO_REMIND) >= 0 && !IS_EARLIER.test(title))
    )
  // 降压药早上一片，天天六点提醒我
  // 每天一点叫我午睡，一点四十叫我起来
  if (deed.tool.name === 'create_schedule_task')
    return (
      IS_AHEAD.test(words) ||
      (time > '12' && /早上(?!.*(?:下午|晚))/.test(words)) ||
      /(?:[叫喊]|提醒)我.*[，,].*点.*(?:[叫喊]|提醒)我/.test(words)
    )
  // 借了王浩宇 20 块，下周五别让我忘了还他
  if (deed.tool.name === 'remember') return NAMES_DAY.test(words) && words.search(ASKS_TO_REMIND) >= 0
  // 今天去看爸爸了，写篇日记吧
  if (deed.tool.name === 'create_diary') return words.length > 2 * SHORT
  if (deed.tool.name === 'move_todos') return isTimedApart(words)
  if (deed.tool.name === 'create_finance_record') return (inDigits(words).match(/\d+(?:\.\d+)?/g) ?? []).length > 1
  // 降压药早上七点一次，晚上七点一次
  const isDaily = /药/.test(words) && !NAMES_DAY.test(words)
  // 五点前把快递寄出去，收件人是李娟
  const { todos = [] } = deed.input as { todos?: Task[] }
  if (todos.some((each) => /^.{1,5}是/.test(each.title))) return true
  return deed.tool.name === 'create_todos' && (isDaily || IS_AHEAD.test(words))
}

const quotedIn = ({ todos }: Hearing, [id]: readonly string[]) =>
  quoted(todos().find((todo) => todo.id === id)?.title ?? '')

interface Told {
  gists: readonly Gist[]
  /** The likeliest that is a wish, or talk where nothing is asked for. */
  first: Gist
  /** Something was asked for, which these words answer. */
  isAnswer: boolean
}

const ON_DEVICE = /navigation|control_app|theme|appearance|address|manner|quiet/

const isNamed = ({ name, share }: Gist) => name === 'name' && share >= SURE

export const isNew = ({ deeds = [] }: Reply) => deeds.every(({ tool }) => tool.name.startsWith('create_'))

/** 周六他爸妈来吃饭，早上八点半喊我去买菜: the rows read only the last clause. */
function isOnOtherDay({ deeds = [] }: Reply, { words, clock }: Hearing): boolean {
  const { date } = (deeds[0]?.input ?? {}) as Partial<Task>
  const isOnly = deeds[0]?.tool.name === 'create_todo' && words.match(new RegExp(NAMES_DAY, 'g'))?.length === 1
  return isOnly && !IS_AHEAD.test(words) && !/今[天晚]/.test(words) && readWhen(words, clock).day !== date
}

/** Several that stand in a row are read alike by both. */
function isSameHour(made: Reply, own: Reply | undefined): boolean {
  const [one, other] = [made, own].map((each) => (each?.deeds?.[0]?.input ?? {}) as Partial<Task>)
  return !one!.title || (one!.date === other!.date && one!.time === other!.time)
}

const IS_DICTATED = /随记|[记存写留抄摘收][^：:，,]{0,4}[：:]/

/** Where it's asked to be kept, so much speaks for a bill. */
const PAID = 0.4
const OWED = /要不要|考虑|还没|密码|口令|电话|号|[欠赊借]|拿了?我|[讲说]好[^，,]*还/

/** What holds of that which the rows have read; nothing where they misread it. */
export function fromRows(
  hearing: Hearing,
  read: Reply,
  { gists, first, isAnswer }: Told,
): { reply?: Reply } | undefined {
  const { words } = hearing
  const made = read.wanted ?? read
  // 把记忆放到第二个: the rows know these by their set words alone.
  // 又进了三百六，离九千还差多少: what is told besides was read closely.
  // 奶茶13，打印2块，我这周花了多少了
  const isBoth = new Set(made.deeds?.map(({ tool }) => /finance|spending/.exec(tool.name)?.[0])).size > 1
  if (isBoth) return { reply: read }
  if (made.deeds?.some(({ tool }) => ON_DEVICE.test(tool.name) || (made.said && /finance|progress/.test(tool.name))))
    return { reply: read }
  // 改成每天20个吧，30个有点多
  if (/改.*[\d一二两三四五六七八九十]/.test(words) && made.deeds?.every(({ tool }) => tool.name === 'change_habit'))
    return { reply: read }
  // 早睡打卡，十一点半之前
  if (first.name === 'todo' && /打卡|习惯/.test(words) && read.deeds?.every(({ tool }) => tool.name === 'create_habit'))
    return { reply: read }
  // 写晨间日记打卡
  if (/^[^，,每]{2,10}打个?卡[吧。！!]*$/.test(words) && read.question?.includes('这个习惯')) return { reply: read }
  // 围棋课是九点到十点半 is no note, and 那就周六去吧 no story.
  const isOfLast = ({ tool, input }: Deed) =>
    tool.name === 'move_todos' &&
    (first.name === 'keep' || hearing.question.includes(quotedIn(hearing, (input as { ids: string[] }).ids)))
  if (/keep|talk/.test(first.name) && made.deeds?.length && made.deeds.every(isOfLast)) return { reply: read }
  // 行李清单：护照、充电宝 is no note.
  if (/清单|单子/.test(words) && made.deeds?.every(({ tool }) => tool.name === 'create_todos')) return { reply: read }
  // 年审要带的：身份证、执照，还有健康证 stays under its name.
  const listed = made.deeds?.[0]
  if (listed?.tool.name === 'create_todo' && /^[^：]{2,12}：.+、/.test((listed.input as Task).title))
    return { reply: read }
  // 我今天都记了什么
  if (
    first.name === 'plans' &&
    /[写记][了过]/.test(words) &&
    made.deeds?.every(({ tool }) => tool.name.startsWith('search'))
  )
    return { reply: read }
  // 打车去看守所，64元，之后要找所里报销 is offered as no todo.
  if (read.wanted && IS_MONEY.test(first.name) && first.share >= LIKELY) return undefined
  // 我要备考注会，一天学两个小时 is done each day.
  const daily =
    /^create_todos?$/.test(read.wanted?.deeds?.[0]?.tool.name ?? '') && first.name === 'habit' && EACH.test(words)
      ? leadBy('habit', hearing, true)
      : undefined
  if (daily?.deeds) return { reply: first.share >= SURE ? daily : offer(daily, hearing, WAYS.habit!.offer!) }
  // 等会儿要跟家属谈话，先带我缓几分钟: what is wanted at once isn't what the rows would offer.
  const now =
    read.wanted && AT_ONCE.test(first.name) && first.share >= NEAR ? leadBy(first.name, hearing, true) : undefined
  if (now) return { reply: now }
  // 每天夸老婆一句，帮我记着 is no note.
  // 每周给老家打两次电话，免得老忘
  const isPlan =
    (/habit|goal/.test(first.name) || (first.name === 'repeat' && TIMES.test(words))) &&
    first.share >= LIKELY &&
    !isAnswer
  const isNote = made.deeds?.some(({ tool }) => tool.name === 'write_jotting')
  // 把这段话存起来：每一步都算数 is dictated.
  if (isPlan && isNote && !IS_DICTATED.test(words)) return undefined
  // 酱油没了，醋也快见底了，都得买，你帮我记着
  if ((isNote || (read.wanted && /[帮给]我|记|列/.test(words))) && !isAnswer && first.name === 'todo' && toBuy(words))
    return { reply: leadBy('todo', hearing, true) }
  // 花了九块五，记一下吧，这个月得省着点用了: a sum that was paid is no note.
  const paid = gists.find(({ name, share }) => IS_MONEY.test(name) && share >= NEAR)
  const isTold = isNote && !isAnswer && !IS_DICTATED.test(words) && !OWED.test(words)
  const bill = isTold && paid ? leadBy(paid.name, hearing, paid.share >= PAID) : undefined
  if (bill?.deeds?.some(({ tool }) => tool === createBill)) return { reply: bill }
  // 今早称了130.5 is no money where somebody wants to lose weight.
  const isStep = !!read.deeds?.length && read.deeds.every(({ tool }) => tool.name === noteProgress.name)
  if (isStep && /^(?:bill|billfix|income|keep|change|talk)$/.test(first.name) && !/记/.test(words))
    return { reply: read }
  // 跳了一百，歇了会儿又跳了五十
  const isTick = !!read.deeds?.length && read.deeds.every(({ tool }) => tool.name === 'check_in_habit')
  if (isTick && /bill|income/.test(first.name) && !/[花付买卖收挣赚块元钱账]/.test(words)) return { reply: read }
  const least = AT_ONCE.test(first.name) && first.share >= SURE ? NEAR : HARDLY
  const fits = (isAnswer && made.deeds?.some(({ tool }) => IS_KEPT.test(tool.name))) || !isMisread(made, gists, least)
  // 这周夜班，五点半叫我起床: one for each day
  const { todos = [] } = (made.deeds?.[0]?.input ?? {}) as { todos?: Task[] }
  if (todos.length > 1 && todos.every(({ title }) => title === todos[0]!.title)) return { reply: read }
  // 老大周三18:00钢琴课，老二周四9:30打疫苗，都提前一小时提醒
  if (todos.length > 1 && todos.every(({ title }) => IS_EARLIER.test(title))) return { reply: read }
  // 隔壁李姐拿了四十五块钱的藕，还没给钱 asks for nothing, and is a debt all the same.
  const isDebt = made.deeds?.some(({ input }) => readDebt((input as { content?: string }).content ?? ''))
  // 我欠二舅五千，过年前要还 is no goal.
  if (isDebt && first.name === 'goal' && !/争取|目标|想/.test(words)) return { reply: read }
  // 请你记住，我姓周，叫我周老师就好
  const named = isNamed(first) && made.deeds?.every(({ tool }) => tool.name === 'remember')
  if (named) return { reply: leadBy('name', hearing, true) ?? read }
  if (first.name === 'talk') {
    // 有个小学生天天坐我的头班车，六点十分上来 asks for nothing, 非要多给我五十，我没要 still less.
    const isStory = first.share >= SURE ? !fits : first.share >= LIKELY && isNew(made) && isMisread(made, gists, NEAR)
    return { reply: isStory && !isDebt && words.length > SHORT ? undefined : read }
  }
  const again =
    !/keep|habit/.test(first.name) &&
    made.deeds?.some((deed) => isOnce(deed, hearing)) &&
    leadBy('repeat', hearing, true)
  if (again) return { reply: again }
  // 你替我数着，看看能坚持多少天 tells what is wanted, and asks nothing.
  const isAsking = made.deeds?.every(({ tool }) => /^(?:tell|list|search)/.test(tool.name)) && !!WAYS[first.name]?.offer
  // 明年想考遴选，你监督我
  const isOneAim = first.name === 'goal' && made.deeds?.[0]?.tool.name === 'create_habit' && !EACH.test(words)
  // 驾校那个尾款交掉了，一千五: the rows have only ticked it off.
  const isTicked = !!made.deeds?.length && made.deeds.every(({ tool }) => tool.name.startsWith('complete'))
  const isHalf =
    isAsking ||
    isOneAim ||
    (isTicked && IS_MONEY.test(first.name)) ||
    isHalfRead(made, words) ||
    isRungTwice(made, hearing) ||
    isOnOtherDay(made, hearing)
  if (first.share < (fits && !isHalf && !/done|plans/.test(first.name) ? SURE : LIKELY)) return { reply: read }
  // 早会提前到七点半了，那我得六点二十就起，你叫我一下: what is told as changed doesn't stand yet.
  const isNewOne = first.name === 'change' && isHalf && hearing.text.search(ASKS_TO_REMIND) >= 0
  const own = leadBy(first.name, hearing, true) ?? (isNewOne ? leadBy('todo', hearing, true) : undefined)
  // 跟小雨换班了，这周变成周日去 is nothing new.
  if (first.name === 'change' && own && made.deeds && isNew(made) && !made.deeds.some(isEarlier)) return { reply: own }
  // 你几点叫我起来着 asks for a repeated reminder.
  // 字能弄大点不？老花镜又不知道搁哪儿了
  if (/plans|letters/.test(first.name) && own?.said) return { reply: own }
  // 物业费交过了，2400 is ticked off as well.
  const ticked = first.name === 'done' && own?.deeds?.filter(({ tool }) => tool.name.startsWith('complete'))
  if (ticked && ticked.length && made.deeds?.every(({ tool }) => /finance/.test(tool.name)))
    return { reply: { ...made, deeds: [...made.deeds, ...ticked] } }
  // 猫粮买了，168，两袋: ticked off, and booked as well.
  const booked =
    (first.name === 'done' || IS_MONEY.test(first.name)) && own?.deeds?.filter(({ tool }) => tool === createBill)
  if (booked && booked.length && isTicked && made.deeds)
    return { reply: { ...made, deeds: [...made.deeds, ...booked] } }
  // 是哪一件？
  if (read.question && !read.wanted)
    return { reply: own?.deeds?.every(({ tool }) => !/delete/.test(tool.name)) ? own : read }
  const hasPair =
    (IS_AHEAD.test(words) || (first.name === 'keep' && first.share < SURE)) &&
    made.deeds?.[0]?.tool.name === 'create_todos' &&
    own?.deeds?.[0]?.tool.name !== 'create_todos'
  // What the rows would only offer was read by few of its words.
  const isOther = !!read.wanted && first.name === 'todo' && !isSameHour(made, own)
  // 周四要去退个快递，还有交电费 is two.
  const isSplit = todos.length > 1 && own?.deeds?.length === 1 && own.deeds[0]!.tool.name === 'create_todo'
  if (isSplit && /[，,\s]还有(?!事|点|空)/.test(words)) return { reply: made }
  if (own?.deeds && (isHalf || isOther) && !hasPair) return { reply: own }
  // 笔芯 39，快递 12: the rows know only one of both.
  const hasMore = IS_MONEY.test(first.name) && (own?.deeds?.length ?? 0) > (read.deeds?.length ?? 0)
  return fits ? { reply: hasMore ? own : made } : undefined
}
