/** What a sentence leads to by its gist, where no row of the table knows its words. */
import { asksSomething } from '../../assistant/answerTo.ts'
import { IN_DANGER } from '../../assistant/kindWords/answers.ts'
import { gistOf, type Gist } from '../../gist/gistOf.ts'
import { findAnswer, isTold } from '../../memory/findKept.ts'
import { quoted } from '../../steward/wording.ts'
import { readDebt } from '../../tools/debtTools.ts'
import { nameOfDay } from '../../tools/nameOfDay.ts'
import { completeTodo } from '../../tools/todoTools.ts'
import { isOfYear } from '../birthdayWishes.ts'
import { moveABit } from '../calmWishes.ts'
import { TIMES } from '../habitWishes.ts'
import { keepTold } from '../keepWishes.ts'
import { likeliest } from '../likeliest.ts'
import { tellSums } from '../moneyWishes.ts'
import { comesAgain, readRepeat } from '../readRepeat.ts'
import type { Told as Task } from '../readTasks.ts'
import { readWhen } from '../readWhen.ts'
import { LETTERS } from '../settingWishes.ts'
import { asks, does, says, type Deed, type Hearing, type Reply } from '../Wish.ts'
import { called } from './called.ts'
import { changePlan } from './changing.ts'
import { finish } from './finishing.ts'
import { bookBill, keepDay, putBillRight, tellAgain } from './keeping.ts'
import { plainly } from './plainly.ts'
import { isDose, isFact, keepPlan, keepRepeated, tellPlans } from './planning.ts'
import { isListed } from './readList.ts'
import { ASKS_TO_REMIND, IS_DUE, isThing, isTimedApart, NAMES_DAY, NAMES_HOUR } from './readPlan.ts'
import {
  calmDown,
  changeLook,
  changeManner,
  changeVoice,
  play,
  startTimer,
  takeName,
  tellAbilities,
  tellHonestly,
} from './settling.ts'
import { EACH, keepGoal, keepHabit, tellProgress } from './striving.ts'

const IS_MONEY = /^(?:bill|income)$/

interface Way {
  lead: (hearing: Hearing, isSure: boolean) => Reply | undefined
  /** What a row of the table may do for it: it reads the words more closely. */
  tools: RegExp
  /** What it makes stays: in doubt it is offered by this question and answer. */
  offer?: readonly [question: string, choice: string]
}

/** 每周给爸妈打两次电话 names no day: it's counted; so is 不吃槟榔第一天，每晚问我一句. */
function repeat(hearing: Hearing): Reply | undefined {
  const habit = /第一天/.test(hearing.text) ? keepHabit(hearing) : undefined
  if (habit) return habit
  const reply = keepRepeated(hearing)
  return reply?.deeds || !TIMES.test(hearing.text) ? reply : (keepHabit(hearing) ?? reply)
}

const WAYS: Partial<Record<string, Way>> = {
  todo: { lead: keepPlan, tools: /todo|schedule|jotting|remember/, offer: ['要放进待办吗？', '放进待办'] },
  repeat: { lead: repeat, tools: /schedule|habit|create_todos/ },
  habit: {
    // 房租 25 号交，每个月都是
    lead: (hearing) =>
      (isFact(hearing) || isDose(hearing.text) || readRepeat(hearing.text)?.frequency === 'monthly'
        ? keepRepeated
        : keepHabit)(hearing),
    tools: /create_habit|check_in|schedule|key_results/,
    offer: ['要养成习惯，一起打卡吗？', '一起打卡'],
  },
  done: { lead: finish, tools: /complete|check_in|progress|rename/, offer: ['做完了吗？', '勾掉'] },
  change: { lead: changePlan, tools: /todo|schedule|habit/, offer: ['要这样改吗？', '改吧'] },
  plans: { lead: tellPlans, tools: /tell/ },
  bill: { lead: bookBill, tools: /finance|remember|debt/, offer: ['这笔要记账吗？', '记一笔'] },
  income: { lead: bookBill, tools: /finance|remember|debt/, offer: ['这笔要记账吗？', '记一笔'] },
  billfix: { lead: putBillRight, tools: /(?:update|delete)_finance/ },
  sums: { lead: tellSums, tools: /spending|finance|debt/ },
  keep: { lead: keepTold, tools: /jotting|remember|create_todos|debt/, offer: ['要我记下来吗？', '记下来'] },
  diary: { lead: keepDay, tools: /diar|jotting|search/, offer: ['要写进日记吗？', '写进日记'] },
  recall: { lead: tellAgain, tools: /recall|search|tell_(?!day)|list|diar/ },
  goal: { lead: keepGoal, tools: /goal|key_results|habit/, offer: ['要定成目标吗？', '定成目标'] },
  progress: { lead: tellProgress, tools: /tell|recall/ },
  focus: { lead: startTimer, tools: /focus/ },
  calm: { lead: calmDown, tools: /meditation/ },
  workout: { lead: moveABit, tools: /workout/ },
  sound: { lead: play, tools: /sound|audio/ },
  look: { lead: changeLook, tools: /theme|appearance|navigation/ },
  letters: { lead: () => says(LETTERS), tools: /^$/ },
  voice: { lead: changeVoice, tools: /voice/ },
  manner: { lead: changeManner, tools: /manner/ },
  name: { lead: takeName, tools: /address/ },
  able: { lead: tellAbilities, tools: /^$/ },
  cannot: { lead: ({ text }) => tellHonestly(text), tools: /^$/ },
}

const SURE = 0.75
/** 早上七点过去，几乎没人: who tells of a day may sound like a plan. */
const CERTAIN = 0.9
const LIKELY = 0.55
/** To offer something to whom asks for nothing. */
const PLAIN = 0.65
/** Nobody minds to be asked whether it's a plan: 想每个月看一场话剧 */
const HALF = 0.5
/** 东边那片茶园昨天下了肥，二十包: a note does no harm. */
const WORTH_KEEPING = 0.45
/** Enough for what must fit something that stands. */
const NEAR = 0.3
/** Whatever words of a request are in it. */
const STORY = 0.6
/** 提醒我买菜: nobody tells a story in so few words. */
const SHORT = 10
/** Where what is likelier leads nowhere. */
const POSSIBLE = 0.15

const CLAUSES = /[，,。！!；;?？\n]+/
/** How much a single clause counts beside the whole: in a long story the wish stands in one of them. */
const OF_CLAUSE = 0.35

/** What is spent and what is earned is booked alike: the likelier of both speaks for the other. */
function withMoney(gists: readonly Gist[]): Gist[] {
  const [first, second] = gists.filter(({ name }) => IS_MONEY.test(name))
  const shared = gists.map((each) => {
    if (each === first) return { ...each, share: each.share + second!.share }
    return each === second ? { ...each, share: 0 } : each
  })
  return shared.sort((a, b) => b.share - a.share)
}

/** The likeliest first. */
function readGists(text: string): Gist[] {
  const whole = withMoney(gistOf(text))
  const clauses = text.split(CLAUSES).filter((clause) => clause.trim().length > 1)
  if (clauses.length < 3) return whole
  const parts = clauses
    .slice(0, 20)
    .map((clause) => new Map(withMoney(gistOf(clause)).map(({ name, share }) => [name, share])))
  const rated = whole.map(({ name, share }) => {
    const shares = parts.map((part) => part.get(name)!)
    const most = name === 'talk' ? Math.min(...shares) : Math.max(...shares)
    const together = (1 - OF_CLAUSE) * share + OF_CLAUSE * most
    return { name, share: name === 'talk' ? together : Math.max(share, together) }
  })
  return rated.sort((a, b) => b.share - a.share)
}

/** So little speaks for it that a row must have misread the words. */
const HARDLY = 0.15
/** A row has looked for something that isn't there. */
const MISSED =
  /没有找到|^每次几点|^每周星期几、几点？$|^想养成什么|^花了多少？$|^想记点什么|^这件事我还不会按时做|^我的名字在|^你还没告诉过我/
/** Done at once, and gone: 现在要看书了，四十分钟，到时间叫我休息 */
const AT_ONCE = /^(?:focus|calm|workout|sound|look|voice|manner)$/
/** What is kept word for word may sound like anything. */
const IS_KEPT = /remember|jotting|diary/

function isMisread({ deeds = [] }: Reply, gists: readonly Gist[], least = HARDLY): boolean {
  if (!deeds.length) return true
  const fits = ({ name }: Gist) => deeds.every(({ tool }) => WAYS[name]?.tools.test(tool.name))
  return gists.reduce((sum, each) => sum + (fits(each) ? each.share : 0), 0) < least
}

/** Whoever says so wants something, however much they tell besides. */
const IS_ASKED =
  /(?<![要来他她人们])帮我|(?<=^|[，,。！!\s你您先都])[替给][我俺额]|劳驾|劳烦|麻烦[你您]|拜托|唔该|(?<!惦)记(?:下|住|牢|一下|着|到|上|个)|写下来|日记[里中]?吧?[。！!]*$|我[要得]记得|留着|放进|留个底|存(?:着|一下|起来|在?你)|放(?:你|在你|您|在您)|mark|save|note|remind|提醒我|[喊催]我|问我一[下声]|别又?(?:忘|迟到|误)|[后点半刻][叫喊]我|叫我(?:$|一[声下]|起|[^，,]{1,10}(?:好了|就[行好]|就可以|[吧吗]))|[你您侬可以就][^，,]{0,3}叫我|能不能|可不可以|能否|盯着|看着点|监督|立个|你要(?:知道|晓得|记)|[你您]知道一?下|心里有个数/i

/** These lead nowhere unless something stands that they speak of: they may be tried first. */
const headStart = ({ name }: Gist) => (/change|done/.test(name) ? 0.15 : 0)

/** 湿巾没了要买，还有明天得带裤子 */
const HAS_MORE = /[，,。、\s](?:还有|另外|再就是|还[要得]|再去?[买带拿取洗交办])/

/** What is left of a request is no name: 这回你就 */
function isGarbled({ tool, input }: Deed, words: string): boolean {
  const { title, todos = [], content } = input as { title?: string; todos?: { title: string }[]; content?: string }
  if (content) return content.length < words.length / 2
  if (Object.values(input as object).some((each) => /^(?:给我)?看(?:看|一?下)$/.test(String(each)))) return true
  return (
    tool.name.startsWith('create_') &&
    [title ?? [], ...todos.map((each) => each.title)].flat().some((each) => !isThing(each))
  )
}

/** 二四六早上六点跑步喊我 comes again. */
const isOnce = ({ tool }: Deed, { text }: Hearing) => /^create_todos?$/.test(tool.name) && comesAgain(text)

/** 明天 15:00「取快递」 */
function naming(reply: Reply, { today }: Hearing): string {
  if (reply.question && !reply.choices) return reply.question
  const { title, name, date, time, todos } = (reply.deeds?.[0]?.input ?? {}) as Partial<Record<string, string>> & {
    todos?: Task[]
  }
  const each = todos ?? [{ title: title ?? name ?? '', date, time }]
  const told = each.slice(0, 3).map((one) => {
    const when = [one.date && nameOfDay(today, one.date), one.time].filter(Boolean).join(' ')
    return one.title ? `${when}${quoted(one.title)}` : ''
  })
  return told.filter(Boolean).join('、')
}

function leadBy(gist: string, hearing: Hearing, isSure: boolean): Reply | undefined {
  const reply = WAYS[gist]!.lead(hearing, isSure) ?? (isSure ? plainly(gist, hearing) : undefined)
  // Those have their names already.
  return reply && gist !== 'todo' ? called(reply, hearing) : reply
}

/** 提前一天, 头天: what is to come and its reminder stand as two. */
const IS_AHEAD = /提[前早]|[前头]一?天/

/** 4月6日复诊 · 14:00 开会: the reminder of what stands already. */
const IS_EARLIER = /^(?:\d+月\d+日|\d\d:\d\d)/
const isEarlier = ({ input }: Deed) => IS_EARLIER.test((input as { title?: string }).title ?? '')

/** The rows took the hour of a reminder for that of the event, overheard the day, or know only one of several things. */
function isHalfRead({ deeds = [] }: Reply, words: string): boolean {
  const [deed, ...more] = deeds
  if (HAS_MORE.test(words) || isListed(words) || deeds.some((each) => isGarbled(each, words))) return true
  if (!deed || more.length) return false
  const { title = '', date, time = '' } = deed.input as { title?: string; date?: string; time?: string }
  if (deed.tool.name === 'create_todo')
    return (
      isTimedApart(words) ||
      (!date && NAMES_DAY.test(words)) ||
      (!time && NAMES_HOUR.test(words)) ||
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
  if (deed.tool.name === 'create_finance_record') return (words.match(/\d+(?:\.\d+)?/g) ?? []).length > 1
  // 降压药早上七点一次，晚上七点一次
  const isDaily = /药/.test(words) && !NAMES_DAY.test(words)
  // 五点前把快递寄出去，收件人是李娟
  const { todos = [] } = deed.input as { todos?: Task[] }
  if (todos.some((each) => /^.{1,5}是/.test(each.title))) return true
  return deed.tool.name === 'create_todos' && (isDaily || IS_AHEAD.test(words))
}

interface Told {
  gists: readonly Gist[]
  /** The likeliest that is a wish, or talk where nothing is asked for. */
  first: Gist
  /** Something was asked for, which these words answer. */
  isAnswer: boolean
}

const ON_DEVICE = /navigation|control_app|theme|appearance|address|manner|quiet/

/** 跟室友煮了火锅，两个人才花了60，吃到快十点，好满足: taken as a whole it asks for nothing, whatever stands in it. */
function isPlainStory(words: string): boolean {
  const [whole] = gistOf(words) as [Gist]
  const isLong = words.split(CLAUSES).filter(Boolean).length > 2
  return whole.name === 'talk' && whole.share >= CERTAIN && isLong && !IS_ASKED.test(words)
}
/** 周一要换座位了，有点舍不得 */
const FEELS =
  /(?:舍不得|羡慕|得劲|满足|不习惯|舒服|难受|难过|高兴|开心|心疼|紧张|焦虑|[害好怪有点]怕|笑死|服了|巴适|安逸|想哭|空落落|不是滋味|心情[^，,。]{0,3}好|homesick|emo|唉)[^，,。！!？?]{0,9}[。！!~…]*$/i

const isNew = ({ deeds = [] }: Reply) => deeds.every(({ tool }) => tool.name.startsWith('create_'))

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

/** What holds of that which the rows have read; nothing where they misread it. */
function fromRows(hearing: Hearing, read: Reply, { gists, first, isAnswer }: Told): { reply?: Reply } | undefined {
  const { words } = hearing
  const made = read.wanted ?? read
  // 把记忆放到第二个: the rows know these by their set words alone.
  // 又进了三百六，离九千还差多少: what is told besides was read closely.
  if (made.deeds?.some(({ tool }) => ON_DEVICE.test(tool.name) || (made.said && /finance|progress/.test(tool.name))))
    return { reply: read }
  // 行李清单：护照、充电宝 is no note.
  if (/清单|单子/.test(words) && made.deeds?.every(({ tool }) => tool.name === 'create_todos')) return { reply: read }
  // 打车去看守所，64元，之后要找所里报销 is offered as no todo.
  if (read.wanted && IS_MONEY.test(first.name) && first.share >= LIKELY) return undefined
  // 等会儿要跟家属谈话，先带我缓几分钟: what is wanted at once isn't what the rows would offer.
  const now =
    read.wanted && AT_ONCE.test(first.name) && first.share >= NEAR ? leadBy(first.name, hearing, true) : undefined
  if (now) return { reply: now }
  // 每天夸老婆一句，帮我记着 is no note.
  const isPlan = /habit|goal/.test(first.name) && first.share >= LIKELY && !isAnswer
  const isNote = made.deeds?.some(({ tool }) => tool.name === 'write_jotting')
  if (isPlan && isNote && !/随记/.test(words)) return undefined
  const least = AT_ONCE.test(first.name) && first.share >= SURE ? NEAR : HARDLY
  const fits = (isAnswer && made.deeds?.some(({ tool }) => IS_KEPT.test(tool.name))) || !isMisread(made, gists, least)
  // 这周夜班，五点半叫我起床: one for each day
  const { todos = [] } = (made.deeds?.[0]?.input ?? {}) as { todos?: Task[] }
  if (todos.length > 2 && todos.every(({ title }) => title === todos[0]!.title)) return { reply: read }
  // 老大周三18:00钢琴课，老二周四9:30打疫苗，都提前一小时提醒
  if (todos.length > 1 && todos.every(({ title }) => IS_EARLIER.test(title))) return { reply: read }
  // 隔壁李姐拿了四十五块钱的藕，还没给钱 asks for nothing, and is a debt all the same.
  const isDebt = made.deeds?.some(({ input }) => readDebt((input as { content?: string }).content ?? ''))
  // 我欠二舅五千，过年前要还 is no goal.
  if (isDebt && first.name === 'goal' && !/争取|目标|想/.test(words)) return { reply: read }
  if (first.name === 'talk') {
    // 有个小学生天天坐我的头班车，六点十分上来 asks for nothing, 非要多给我五十，我没要 still less.
    const isStory = first.share >= SURE ? !fits : first.share >= LIKELY && isNew(made) && isMisread(made, gists, NEAR)
    return { reply: isStory && !isDebt && words.length > SHORT ? undefined : read }
  }
  const again =
    first.name !== 'keep' && read.deeds?.some((deed) => isOnce(deed, hearing)) && leadBy('repeat', hearing, true)
  if (again) return { reply: again }
  // 你替我数着，看看能坚持多少天 tells what is wanted, and asks nothing.
  const isAsking = made.deeds?.every(({ tool }) => /^(?:tell|list|search)/.test(tool.name)) && !!WAYS[first.name]?.offer
  // 明年想考遴选，你监督我
  const isOneAim = first.name === 'goal' && made.deeds?.[0]?.tool.name === 'create_habit' && !EACH.test(words)
  const isHalf = isAsking || isOneAim || isHalfRead(made, words) || isOnOtherDay(made, hearing)
  if (first.share < (fits && !isHalf && !/done|plans/.test(first.name) ? SURE : LIKELY)) return { reply: read }
  const own = leadBy(first.name, hearing, true)
  // 跟小雨换班了，这周变成周日去 is nothing new.
  if (first.name === 'change' && own && made.deeds && isNew(made) && !made.deeds.some(isEarlier)) return { reply: own }
  // 你几点叫我起来着 asks for a repeated reminder.
  if (first.name === 'plans' && own?.said) return { reply: own }
  // 物业费交过了，2400 is ticked off as well.
  const ticked = first.name === 'done' && own?.deeds?.filter(({ tool }) => tool.name.startsWith('complete'))
  if (ticked && ticked.length && made.deeds?.every(({ tool }) => /finance/.test(tool.name)))
    return { reply: { ...made, deeds: [...made.deeds, ...ticked] } }
  // 是哪一件？
  if (read.question && !read.wanted)
    return { reply: own?.deeds?.every(({ tool }) => !/delete/.test(tool.name)) ? own : read }
  const hasPair =
    (IS_AHEAD.test(words) || (first.name === 'keep' && first.share < SURE)) &&
    made.deeds?.[0]?.tool.name === 'create_todos' &&
    own?.deeds?.[0]?.tool.name !== 'create_todos'
  // What the rows would only offer was read by few of its words.
  const isOther = !!read.wanted && first.name === 'todo' && !isSameHour(made, own)
  if (own?.deeds && (isHalf || isOther) && !hasPair) return { reply: own }
  // 笔芯 39，快递 12: the rows know only one of both.
  const hasMore = IS_MONEY.test(first.name) && (own?.deeds?.length ?? 0) > (read.deeds?.length ?? 0)
  return fits ? { reply: hasMore ? own : made } : undefined
}

/** 刘姐染完走了，满意得很: a story to everybody, but to whom had it among the todos. */
function finishTold(hearing: Hearing): Reply | undefined {
  const [first = ''] = hearing.text.split(CLAUSES)
  const isOver = first.length <= SHORT && /[完好][^，,]{0,2}了?$|了$/.test(first) && !/没|别|不/.test(first)
  const todo = isOver && likeliest(hearing.todos(), ({ title }) => title, first)?.one
  return todo
    ? { ...asks(`${quoted(todo.title)}做完了吗？`, ['勾掉', '还没']), wanted: does(completeTodo, { id: todo.id }) }
    : undefined
}

/** `told` is what the rows of the table make of the words. It holds, unless these are plainly about something else. */
export function byGist(hearing: Hearing, told: Reply | undefined, isAnswer: boolean): Reply | undefined {
  const reply = leadTo(hearing, told, isAnswer)
  const isNote = !!reply?.wanted?.deeds?.some(({ tool }) => tool.name === 'write_jotting')
  return reply && !isNote ? reply : (finishTold(hearing) ?? offerAhead(hearing) ?? reply)
}

/** 我妈周五出院: nothing is asked for, but a day is named. */
function offerAhead(hearing: Hearing): Reply | undefined {
  const { text, clock, today } = hearing
  const isAhead = text.length <= SHORT + 4 && (readWhen(text, clock).day ?? today) > today
  if (!isAhead || OVER.test(text) || FEELS.test(text) || asksSomething(text)) return undefined
  const wanted = leadBy('todo', hearing, true)
  const [question, choice] = WAYS.todo!.offer!
  return wanted?.deeds ? { ...asks(`${naming(wanted, hearing)}${question}`, [choice, '不用了']), wanted } : undefined
}

function leadTo(hearing: Hearing, told: Reply | undefined, isAnswer: boolean): Reply | undefined {
  const { words } = hearing
  const read = told && !isAnswer ? called(told, hearing) : told
  // 我记得你会记账，对吧？
  if (/[对是][吗吧么][?？]*$/.test(words)) return read
  const isMissed = !!read?.said && !read.deeds && MISSED.test(read.said)
  if (IN_DANGER.about.test(words) || (read && isOfYear(read))) return read
  const isStory = !isAnswer && isPlainStory(words)
  if (isStory && read && !read.question && !read.choices && (!read.deeds || isNew(read))) return undefined
  const gists = readGists(words)
  // 昨晚大棚最低几度 asks for no weather where it was told.
  if (!read?.deeds && asksForKept(hearing, gists)) return tellAgain(hearing)
  if (read?.said && !read.deeds && !isMissed) return read
  const talk = shareOf('talk', gists)
  const isAsked = talk < STORY && IS_ASKED.test(words)
  const wishes = gists.flatMap(({ name, share }) =>
    name === 'talk' && isAsked ? [] : { name, share: isAsked ? share / (1 - talk) : share },
  )
  const [first] = wishes as [Gist]
  const known = read && !isMissed ? fromRows(hearing, read, { gists, first, isAnswer }) : undefined
  if (known) return known.reply
  if (first.name === 'talk') return isMissed ? undefined : read
  if (!isAsked && !read && /todo|keep|habit|goal/.test(first.name) && FEELS.test(words)) return undefined
  return byWays(hearing, wishes, isAsked) ?? byWhatIsKept(hearing, read, gists)
}

/** Hardly ever is a story so unlike one. */
const NO_STORY = 0.25

function leastFor(gist: Gist, isUnasked: boolean, isFew: boolean): number {
  if (headStart(gist)) return NEAR
  if (!WAYS[gist.name]?.offer) return LIKELY
  if (!isUnasked) return POSSIBLE
  if (gist.name === 'keep') return WORTH_KEEPING
  return /habit|goal/.test(gist.name) || (IS_MONEY.test(gist.name) && isFew) ? HALF : PLAIN
}

const TO_DO = /[要该去]|得[给把买交做写带]|还没|别忘|记得|提醒|待办/
const isOfToday = ({ deeds = [] }: Reply, { words, today }: Hearing) =>
  words.length > SHORT &&
  !TO_DO.test(words) &&
  deeds.some(({ input }) => {
    const { date, time } = input as Partial<Record<string, string>>
    return date === today && !time
  })

/** 昨天提醒我那个点我正开会 · 客户拜访取消吧: neither is to be done. */
const isNoPlan = ({ deeds = [] }: Reply, { today }: Hearing) =>
  deeds.some(({ tool, input }) => {
    const { title = '', date = today } = input as { title?: string; date?: string }
    return tool.name === 'create_todo' && (date < today || /取消[掉了]?$/.test(title))
  })

/** Who wants to see something asks for it, and a goal is named as one. */
const IS_NAMED = /recall|progress|plans|sums|goal/
const IS_AHEAD_OF = /todo|repeat|habit|change|keep/
/** 同桌塞给我一张纸条，写着6月10号一起去看海 */
const OVER = /了(?!吧)|过(?![年户敏去来节期生])|写着|的(?=$|[，,。\s])|[^我跟给]说(?!一)|上次/

/** The likeliest that leads anywhere; what can't be a story leads to what is at all possible. */
function byWays(hearing: Hearing, wishes: readonly Gist[], isAsked: boolean): Reply | undefined {
  const talk = isAsked ? 0 : wishes.find(({ name }) => name === 'talk')!.share
  const likely = firstWay(hearing, wishes, isAsked, (each) =>
    leastFor(each, each === wishes[0] && !isAsked, hearing.words.length <= 2 * SHORT),
  )
  if (likely || talk > NO_STORY || FEELS.test(hearing.words)) return likely
  const isOver = OVER.test(hearing.text)
  const possible = wishes.filter(({ name }) => !IS_NAMED.test(name) && !(isOver && IS_AHEAD_OF.test(name)))
  return firstWay(hearing, possible, isAsked, ({ name }) => (WAYS[name]?.offer ? POSSIBLE : NEAR))
}

function firstWay(
  hearing: Hearing,
  wishes: readonly Gist[],
  isAsked: boolean,
  leastOf: (gist: Gist) => number,
): Reply | undefined {
  const talk = isAsked ? 0 : wishes.find(({ name }) => name === 'talk')!.share
  const near = wishes
    .slice(0, 3)
    .filter(({ name, share }) => share > talk || !/todo|habit/.test(name))
    .sort((a, b) => b.share + headStart(b) - a.share - headStart(a))
  for (const each of near) {
    const { name, share } = each
    const way = WAYS[name]
    const reply = way && share >= leastOf(each) ? leadBy(name, hearing, share >= SURE) : undefined
    // 帮我p个图，把后面的人去掉 is nothing for the user to do.
    if (name === 'todo' && wishes[0]!.name === 'cannot') continue
    // 今天给一个老奶奶剪头发，她说剪短点 tells of the day.
    // 十号线睡过站两次
    const isPast = share < SURE && OVER.test(hearing.words) && !TO_DO.test(hearing.words)
    if (name === 'todo' && !isAsked && reply && (isPast || isOfToday(reply, hearing))) continue
    if (!way || !reply || isNoPlan(reply, hearing)) continue
    // 第17家VC，对方全程看手机 may sound like a note, 我吃芒果会过敏 is to be remembered.
    const isStory = !isAsked && (name === 'todo' || reply.deeds?.some(({ tool }) => tool.name === 'write_jotting'))
    if (!reply.deeds || !way.offer || share >= (isStory ? CERTAIN : SURE)) return reply
    // 老张家欠我两千一 is no bill yet.
    const isKept = reply.deeds.every(({ tool }) => /remember|jotting/.test(tool.name))
    const isTask = reply.deeds.every(({ tool }) => /create_todo/.test(tool.name))
    const [question, choice] = (isKept && WAYS.keep?.offer) || (isTask && WAYS.todo?.offer) || way.offer
    return { ...asks(`${naming(reply, hearing)}${question}`, [choice, '不用了']), wanted: reply }
  }
  return undefined
}

const shareOf = (wanted: string, gists: readonly Gist[]) => gists.find(({ name }) => name === wanted)?.share ?? 0

function asksForKept({ world, userId, words }: Hearing, gists: readonly Gist[]): boolean {
  const [{ name, share }] = gists as [Gist]
  // 有人来找八几年的菜谱，想写进日记
  const isWish = !!WAYS[name]?.offer && share >= LIKELY
  return !isWish && shareOf('recall', gists) > HARDLY && asksSomething(words) && isTold(world, userId, words)
}

/** 谁借我钱了？ */
function byWhatIsKept(hearing: Hearing, read: Reply | undefined, gists: readonly Gist[]): Reply | undefined {
  const { world, userId, words } = hearing
  if (read || shareOf('recall', gists) < HARDLY / 2) return read
  // 儿子学号
  const isNamed = words.length <= SHORT && !/[了把]/.test(words) && isTold(world, userId, words)
  return isNamed || (asksSomething(words) && findAnswer(world, userId, words).found.length)
    ? tellAgain(hearing)
    : undefined
}
