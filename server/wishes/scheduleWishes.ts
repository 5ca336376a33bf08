/** 每周日晚上八点提醒我回顾这一周 · 每天早上七点叫我起床 · 每月 1 号提醒我交房租 */
import { canCarryOut } from '../cloudtasks/scheduled/carryOut.ts'
import { titleIn } from '../gist/titleIn.ts'
import { proposeSchedule, repeatedOf, stopSchedule, tellReminders, tellSchedules } from '../tools/scheduleTools.ts'
import { createTodo } from '../tools/todoTools.ts'
import { dayAfter } from '../userClock.ts'
import { findNamed } from './findTodos.ts'
import { asMeant } from './listenTo.ts'
import { EDGES, HOUR as NAMED_HOUR, PART_OF_DAY, POLITE, REMIND, withoutReasons } from './phrases.ts'
import { readHours } from './readHours.ts'
import { ofReminder, readRepeat } from './readRepeat.ts'
import { TODO } from './readTasks.ts'
import { inSameHalf, readNumber, readWhen } from './readWhen.ts'
import { isAction } from './splitTasks.ts'
import { does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

/**
 * Turns sentences about repeating reminders into proposals for timed tasks, or into a question
 * about what is still missing. schedule() does the main work: it tidies the wording, takes out the
 * rhythm, then the hours, then the day, and reads the thing to do from what is left. A question is
 * a constant that another row names in its `after`; for an hour, a weekday or a rhythm, that row
 * joins the answer to the earlier sentence and runs schedule() again. Rhythms counted in hours or
 * by the lunar calendar go to tellFixed(), which offers fixed times to choose from instead.
 */
const PRESS = '点一下上面卡片里的“确认执行”就好，这一步得你自己来。'
const HOUR = '每次几点？'
export const MORNING = '没说几点，先放在早上九点。想改的话，说个时间就行。'
const ARRIVAL = '几点到站？说个时间，我提前十分钟叫你。'
/**
 * Ten minutes in milliseconds. ARRIVAL promises the same ten minutes in words, so the two have to
 * change together.
 */
const AHEAD_MS = 600_000
const DATE = '每月几号？'
const DAY = '每周星期几、几点？'
export const HOW_OFTEN = '多久提醒一次？说哪天几点就行，比如每周三早上九点。'
const REVIEW = '每周星期几、几点提醒你回顾？想让我问你什么，也可以一起说。'

const REMINDER = new RegExp(
  `^${POLITE}(?:${PART_OF_DAY}|睡前)*${POLITE}(?:准时|按时|定时)?${REMIND}[：:，,\\s]*(?:要|得|记得)?([^]+)$`,
)
/**
 * The reminding word stands at the end here, so the thing to do is what comes before it, as in
 * 倒垃圾提醒我.
 */
const REMINDER_LAST = new RegExp(`^([^]*?[^，,。\\s])${POLITE}${REMIND}[吧。!！~]*$`)
/** 帮我总结今天的待办 */
const REPORT = new RegExp(
  `^${POLITE}(?:${PART_OF_DAY})?${POLITE}((?:总结|整理|回顾|复盘|汇报|告诉我?|汇总|列出|看看|说说|报)[^]+)$`,
)
/**
 * Matches a closing clause that puts the thing into the plan. A bare reminding word counts as such
 * a clause only after 每…，thing，with a thing of 2 to 12 characters; the lookbehind checks this.
 */
const INTO_PLAN = new RegExp(
  `^([^]+?)[，,。]${POLITE}(?:(?:[排放加记写列]|安排)[进到入在]?${TODO}|[排记]上|安排上|(?<=^每[^，,]*[，,][^，,]{2,12}[，,])${REMIND})[吧。!！]*$`,
)
/**
 * A week followed by its weekday, as in 这周三, is left alone, since that names a real day. The g
 * flag matters: with it, match() returns each find in order, and schedule() puts them back in that
 * order.
 */
const NEAR = /[今明昨]天|[这本上下]一?周(?![一二三四五六日天末])/g
/** What is told, asked, or done by somebody else. */
const NO_WISH = /[?？]|吗|了$|了[，。]|老板|老师|妈妈(?:提醒|叫)|爸爸(?:提醒|叫)|闹钟|总是|都会|都要|谢谢/

/**
 * 我 goes only when 要 or 得 follows, so 我要倒垃圾 becomes 倒垃圾, while 我 before another word stays and can
 * still be tested by OWN.
 */
const withoutWill = (words: string) => words.replace(new RegExp(`^(?:我(?=[要得])|${PART_OF_DAY}|要|得)+`), '')
/** The user's own, not what others do each day. */
const OWN = /^我(?![妈爸爷奶老男女们])[^，,]{2,16}$/
const OWN_HABIT = /^(?:我(?![妈爸爷奶老男女们])|早|晚|睡前)[^，,]*[，,]([^]+)$/

/**
 * The replacements rewrite looser phrasings into the 每…提醒我… shape before readRepeat sees them, and
 * they run in sequence, each on the result of the one before. The reply is undefined when there is
 * no rhythm, when NO_WISH hears a question or a report, or when no title of 1 to 100 characters is
 * left.
 */
function schedule({ text: said, clock, today }: Hearing): Reply | undefined {
  const text = withoutReasons(ofReminder(said))
    .replace(/每([早晚])(?!上)/, '每天$1上')
    .replace(/(?:别|不要)让我忘[了记]*/, '提醒我')
    // 周一早上八点半开例会，每周都有
    .replace(/^((?:周|星期|礼拜)[^]{2,30}?)[，,]每个?(?:周|星期|礼拜)都(?:有|是|要|这样)/, '每$1')
    // 每周三下午2点到4点半，棋社活动，排进日程
    .replace(INTO_PLAN, '提醒我$1')
    .replace(/(?:千万)?(?:别|不要)忘[了记]?(?=提醒|[叫喊]我)/, '')
    .replace(/[，,]?(?:就行|就好|就可以|好了)?[吧啊呀呢]?[。!！]*$/, '')
    // 每个月要驱虫，15号吧
    .replace(/(每个?月)([^，,\d]{1,12})[，,](\d{1,2}[号日])吧?/, '$1$3$2')
    .replace(/(天天|每天)(?:都是?)?(?:如此|这样)/, '$1')
    .replace(/^((?:每|天天)[^，,。他她妈爸师板]{0,12})让我/, '$1提醒我')
  const repeat = readRepeat(text)
  if (!repeat || NO_WISH.test(text)) return undefined
  const { rest: told, ...how } = repeat
  // Hours are taken out first, so readWhen gets a text without them and its own `time` is needed
  // only when readHours found none.
  const { times, rest: other } = readHours(told, clock)
  // "总结今天的待办" means the day of each run, and "八点" the morning: it isn't the next eight o'clock that counts.
  const near = other.match(NEAR) ?? []
  // Words like 今天 belong to the thing to do, so they are hidden behind ＊ while the date is read,
  // then put back from left to right on the next line.
  const { time, about, rest } = readWhen(other.replace(NEAR, '＊'), clock, dayAfter(today, 1))
  const words = rest.replace(/＊/g, () => near.shift() ?? '').replace(EDGES, '')
  const last = withoutWill(REMINDER_LAST.exec(words)?.[1] ?? '')
  // 我每月10号发工资，提醒我存钱
  const [, own = ''] = OWN_HABIT.exec(words) ?? []
  // A reminding word at the end wins if what precedes it is an action or the user's own doing.
  // Otherwise the words after a leading reminding word count, first in the whole sentence, then in
  // the clause after a habit.
  const thing = (isAction(last) || OWN.test(last) ? last : (REMINDER.exec(words)?.[1] ?? REMINDER.exec(own)?.[1] ?? ''))
    .replace(EDGES, '')
    .replace(new RegExp(`^(?:${PART_OF_DAY})(?=.{2})`), '')
  const report = thing ? undefined : REPORT.exec(words)?.[1]?.replace(EDGES, '')
  const title = thing || report
  if (!title || title.length > 100) return undefined
  const requirement = thing ? `提醒我${thing}` : title
  if (!canCarryOut(requirement)) return says('这件事我还不会按时做。到点提醒你做什么，我能做到。')
  // 睡前，十点半
  const isLate = /睡前|(?<!午)睡觉|早睡|晚饭|下班|放学|晚上/.test(text)
  // The default for `at` runs only when readHours gave no times. A plain 睡前 blocks the vague
  // `about`, so bedtime without an hour isn't guessed at. If several hours were read, the first
  // becomes `time` and the others `moreTimes`.
  const [
    at = time && isLate ? inSameHalf(time, text, '20:00') : (time ?? (/睡前/.test(text) ? undefined : about)),
    ...moreTimes
  ] = times
  if (at) return does(proposeSchedule, { ...how, title, requirement, time: at, moreTimes })
  // 三天换一次药 may be done at any hour.
  if (how.frequency !== 'monthly' && !how.everyDays) return says(HOUR)
  // Monthly tasks and those every few days get nine o'clock at once. MORNING is also what a later
  // row's `after` names, so an hour given in reply builds the schedule anew.
  return { ...does(proposeSchedule, { ...how, title, requirement, time: '09:00' }), said: MORNING }
}

/** The sentence is completed by the answer. */
const complete =
  (join: (earlier: string, answer: string) => string) =>
  (hearing: Hearing): Reply | undefined =>
    hearing.text.length <= 60
      ? schedule({
          ...hearing,
          text: join(
            asMeant(hearing.earlier[0] ?? ''),
            hearing.text.replace(/(?:吧|就行|就好|好了|都行)?[。!！]*$/, ''),
          ),
        })
      : undefined

const STOP =
  /^(?:小汐|请|帮我|把|以后)*(?:取消|停掉|停用|关掉|停止|不用|不要|别)(?:再)?(?=.*(?:每|定时|工作日|天天))(.+?)(?:掉|了|吧|停了|关了)*[。!！~]*$/

/**
 * Finds the repeated tasks by name and gathers one stopping deed for each into a single reply.
 * Several matches are all stopped; with no match the reply is undefined.
 */
function stop({ world, userId }: Hearing, [, words = '']: readonly string[]): Reply | undefined {
  // The rhythm is cut off before the names are compared. If readRepeat finds none, the whole
  // phrase is compared.
  const wanted = readRepeat(words)?.rest ?? words
  // One that waits for consent holds all its hours.
  const ids = new Set(findNamed(repeatedOf(world, userId), wanted).map(({ id }) => id))
  return ids.size ? { deeds: [...ids].flatMap((id) => does(stopSchedule, { id }).deeds!) } : undefined
}

/** 每隔两小时 · 初一十五上香 · 单号: these none of the timed tasks knows. */
export const OTHER_DAYS =
  /隔(?:几[天周日]|[一两三四五六几\d]+个?(?:小时|钟头))|每隔?(?:几天|[两二三四五六七八九十\d]+个?(?:小时|钟头)|半?个?小时)|初一[、和]?十五|每[^，,]{0,4}初[一二]|单号|双号|每年(?:农历|阴历|中秋|端午|春节|元宵|重阳)/

/** Fixed hours and days in place of those. */
export function tellFixed(text: string): Reply {
  const [, named] = /(?:提醒|叫)我(?:每?隔?[^，,]{1,4}?(?:小时|分钟|天|周))?([^，,。每]{1,12})/.exec(text) ?? []
  // 宝宝每隔三小时喂一次奶
  // 孩子发烧，每四个小时量一次体温
  const thing =
    named ??
    titleIn(text.split(/[，,](?=[^，,]*[每隔])/).at(-1)!, 'repeat').replace(
      /每?隔[^，,]{1,3}(?:小时|天|分钟|周)|^.{0,3}(?:小时|钟头|分钟)(?=.{2})/,
      '',
    )
  // 初一十五吃素
  if (/初[一二]|农历|阴历/.test(text))
    return says(
      '农历的日子每月都不一样，按它重复的提醒我还不会。按阳历定就可以。',
      thing ? [`每月1号和15号早上九点提醒我${thing}`] : undefined,
    )
  if (/[单双]号/.test(text))
    return says('分单号双号的提醒我还不会，隔一天一次可以。', thing ? [`隔一天早上九点提醒我${thing}`] : undefined)
  // 每四个小时喂一次奶
  const [, count = ''] = /([三四五六八3-68])个?(?:小时|钟头)/.exec(text) ?? []
  // Starts at seven and adds the interval up to five times, dropping what falls past midnight: for
  // 四 that is 7, 11, 15, 19 and 23, while 27 is cut.
  const hours = count
    ? Array.from({ length: 6 }, (_, at) => 7 + at * readNumber(count)).filter((hour) => hour < 24)
    : []
  const often = hours.length
    ? [`每天${hours.map((hour) => `${hour}点`).join('、')}`]
    : /小时|分钟/.test(text)
      ? ['每天10点、14点、17点', '每天早中晚']
      : ['每周三、周六早上九点', '每周日早上九点']
  // 一次 belonged to the interval, so 喂一次奶 is offered as 喂奶 at the fixed hours.
  return says(
    '隔几小时响一次我还不会，定在几个固定的时间就可以。',
    thing ? often.map((when) => `${when}提醒我${thing.replace('一次', '')}`) : undefined,
  )
}

export const scheduleWishes: readonly Wish[] = [
  {
    heard: /^(?:好的?|可以|确认|同意|行|没问题|嗯+|对)[吧呀啊的，,。!！~]*$/,
    lead: ({ question }) => (question.includes('你点了确认') ? says(PRESS) : undefined),
  },
  {
    heard: /确认(?:一下|执行)?[了吧]*[。!！]*$/,
    lead: ({ world, userId }) =>
      repeatedOf(world, userId).some(({ isWaiting }) => isWaiting) ? says(PRESS) : undefined,
  },
  { heard: /每周收到一次回顾提醒/, lead: () => says(REVIEW) },
  {
    after: REVIEW,
    // The part before the first comma or line break is the time, the rest is what to ask.
    // 周日晚八点，问我学到什么 becomes 每周日晚八点提醒我回顾这一周：学到什么. If schedule() can't use it, the question is asked
    // again.
    lead({ text, ...hearing }) {
      const [when = '', ...question] = text.split(/[，,。\n]+/)
      const asked = question.join('，').replace(/^(?:问我?|想问|问题是)[：:]?/, '')
      const day = when.replace(/^每?(?=周|星期|礼拜)/, '每')
      return schedule({ ...hearing, text: `${day}提醒我回顾这一周${asked && `：${asked}`}` }) ?? says(REVIEW)
    },
  },
  { isSet: true, heard: /定时任务.*(?:执行|回顾|检查|怎么样|情况)/, lead: () => does(tellSchedules, {}) },
  {
    heard:
      /(?:有(?:哪些|什么)|看看|我的)(?:我的)?定时(?:任务|提醒)|每[天周月].*(?:哪些|什么|啥)提醒|每.*几点.*(?:提醒|叫|喊)我|(?:哪些|什么|啥)每[天周月].*提醒/,
    lead: () => does(tellSchedules, {}),
  },
  {
    heard:
      /(?:有|设了?|定了?)(?:哪些|什么|啥|几个)(?:提醒|闹钟)|^[^，,]{0,6}(?:提醒|闹钟)(?:都|一共|现在|还|总共)*有(?:哪些|什么|啥|几个)|^(?:看看|看一?下|查看)?我的(?:所有|全部)?提醒[?？。]?$/,
    lead: () => does(tellReminders, {}),
  },
  { heard: STOP, lead: stop },
  {
    heard:
      /每隔?(?:半?个?小时|[\d一两二三四五六七八九十]+个?(?:小时|钟头|分钟)).*(?:提醒|叫)我|(?:提醒|叫)我.*每隔?(?:半?个?小时|[\d一两二三四五六七八九十]+个?(?:小时|钟头|分钟))/,
    lead: ({ text }) => (NO_WISH.test(text) ? undefined : tellFixed(text)),
  },
  {
    heard: /^(?!.*[?？吗了]).*每个?(?:周|星期|礼拜)(?![一二三四五六日天末\d]).*(?:提醒|叫)我(?!.*次)/,
    lead: () => says(DAY),
  },
  {
    after: DAY,
    lead: complete((earlier, answer) =>
      earlier.replace(/每个?(?:周|星期|礼拜)/, answer.replace(/^每?(?=周|星期|礼拜)/, '每')),
    ),
  },
  {
    after: DATE,
    lead: complete((earlier, answer) => earlier.replace(/每个?月|月月|按月/, `每月${answer.replace(/^每个?月/, '')}`)),
  },
  { heard: /^[^，,]{0,4}[单双]号[^，,]{0,6}(?:提醒|[叫喊]我)/, lead: ({ text }) => tellFixed(text) },
  // 快到站了叫我
  {
    heard: new RegExp(`^(?!.*(?:${NAMED_HOUR}|分钟|小时))(?:等|我|车|快)*到站[^，,]{0,4}(?:提醒|[叫喊])我`),
    lead: () => says(ARRIVAL),
  },
  {
    after: ARRIVAL,
    lead({ text, clock }) {
      const { day, time } = readWhen(text, clock)
      const moment = time ? clock.at(day!, time) - AHEAD_MS : 0
      return moment > Date.now()
        ? does(createTodo, { title: '快到站了', date: clock.day(moment), time: clock.time(moment) })
        : undefined
    },
  },
  { heard: /每|工作日|天天|逢|周.[、和到至]?周./, lead: schedule },
  { after: HOW_OFTEN, lead: complete((earlier, answer) => `${answer}提醒我${earlier}`) },
  { after: HOUR, lead: complete((earlier, answer) => `${earlier}，${answer}`) },
  {
    after: MORNING,
    lead: complete((earlier, answer) =>
      /[点:：]/.test(answer) ? `${earlier}，${answer.replace(/^改?[成到为]/, '')}` : '',
    ),
  },
]
