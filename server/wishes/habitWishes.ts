/** 我想养成每天喝水的习惯 · 喝水打卡 · 今天打卡了吗 */
import { habitsOf, type Habit } from '../resources/habits.ts'
import { quoted } from '../steward/wording.ts'
import { isName } from '../tools/fields.ts'
import { checkInHabits, createHabitTool, missedLastWeek, tellHabits, tellMissedDays } from '../tools/habitTools.ts'
import type { UserClock } from '../userClock.ts'
import { activeHabits } from './activeHabits.ts'
import { likeliest } from './likeliest.ts'
import { periodIn } from './moneyWishes.ts'
import { EDGES, HOUR, POLITE, QUOTES, wishBefore } from './phrases.ts'
import { readRepeat } from './readRepeat.ts'
import { readNumber, readWhen } from './readWhen.ts'
import { noteTold } from './toldOfPlans.ts'
import { asks, does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

/**
 * Makes habits from what is said, checks them in and tells how they are kept. New habits come
 * together in newHabit, which works out name, weekly target and reminder hour from the words
 * captured by a pattern and from the full sentence. Check-ins go two ways: checkInTold takes a
 * story of the day that ends in 打卡 or the like, checkIn takes the plain form. Both compare the
 * words with the active habits and leave out those already checked in on that day. Where the
 * meaning is unsure, the reply asks, and its choices are sentences that can be heard again.
 */
const WHAT = '想养成什么习惯？'
const EASY = '刷完牙就顺手做，哪怕只做一分钟也算完成。'

/**
 * Kept as a string because several of the patterns below are put together from it.
 */
const MAKE = '(?:建立?|加|新建|新增|创建|添加|定|来|弄|搞|整|做|设|开|立)'
/**
 * Each form captures the habit in its first group. The forms are tried in this order, and a
 * capture that gives no usable name gives way to the next.
 */
const NEW_HABIT: readonly RegExp[] = [
  /(?:养成|培养|建立|坚持)(?:[一几]个)?(?:新|小|好)?(?:习惯[：:，,\s]*)?([^，,。]*?)的?(?:好|小)?(?:习惯|打卡)[吧。!！~]*(?=$|[，,])/,
  new RegExp(`^${POLITE}${MAKE}(?:[一个]*)(?:新的?|小)?(?:习惯|打卡)(?:是|叫)?[：:，,\\s]*([^]*)$`),
  new RegExp(`^${POLITE}${MAKE}[一个]*([^]{1,20}?)的?(?:习惯|打卡)(?:卡片|任务)?[吧。!！~]*(?:$|[，,](?=每|一[天周]))`),
  // 给我弄个五点起床的打卡，大棚里的菜不等人
  new RegExp(`^(?:你|请|快|就)*[给帮]我${MAKE}[一个]*([^，,。]{2,20}?)的?(?:习惯|打卡)[吧。!！~]*[，,。]`),
  // 早睡打卡，十一点半之前
  /^(?!.*[了过要想也])([^，,。]{2,10})打卡[，,](?=[^，,]{0,8}(?:之?前|每|一[周天]|早晚|各))/,
  /^(?:我)?(?:想|要|打算|准备)(?:要)?(?:每天|坚持)打卡([^]{2,20}?)[吧。!！~]*$/,
  /^习惯[：:]\s*([^]+)$/,
  new RegExp(`^${POLITE}把([^]+?)(?:定|设|立|加|当|变|养|列)(?:为|成|到|进)?(?:[一个我的每天]*)习惯[吧。!！~]*$`),
  new RegExp(
    `(?:^|[，,。])([^，,。]{0,8}(?:每天|每日|坚持|每周)[^，,。]{2,20})[，,。]${POLITE}(?:打个?卡|(?:监督|督促)我?(?:一下)?)+[吧。!！~]*$`,
  ),
  // 每天背 50 个单词，帮我弄个打卡
  new RegExp(
    `(?:^|[，,。])([^，,。]{2,30})[，,。]${POLITE}(?:每天|每日)*(?:建|加|定|来|弄|搞|整|做|设|开|养成|记着|记录?|监督我?)(?:一?个|一下|上)?(?:新的?|每日)?(?:习惯|打个?卡)(?:卡片|任务)?[吧。!！~]*$`,
  ),
]
/** …，请帮我养成这个习惯 · …，记着督促我 · …，帮我安排上 */
const HABIT_LAST = new RegExp(
  `^${POLITE}(?:把[这它]个?)?(?:(?:养成|培养|建立|坚持|建|加|当|做|变|弄|搞|记)(?:立|成|下)?[一个这]*(?:好|小|新)?习惯|(?:记着|每天)?(?:监督|督促|盯着|看着|催着?)我?(?:一?点儿?|一下)?|(?:记着?|每天|设个?|建个?|开个?)打个?卡|打个?卡监督|安排上)[吧呗嘛呀啊哈]*[。!！~]*$`,
)
/**
 * Keeps questions, habits already formed, wishes to quit and plans for others from making a habit.
 * 他 and 她 are let through after words like 陪 or 给, since doing it with or for someone is still
 * one's own habit.
 */
const NO_HABIT =
  /说(?!服|话)|[让叫要教]我们?(?:要|都)?(?:养成|培养)|[?？]|(?<![吉陪给和跟带帮教])[他她]|[吗呢]$|怎么|如何|改掉|戒|养成了|坚持了|已经|以前|[天月年]了/

/**
 * The first group holds what stands between the span and the number: 每周跑步三次 gives 跑步 and 三.
 * newHabit puts it back when it cuts out the count, or the name would be lost.
 */
export const TIMES =
  /(?:每周末?|一周|每个?星期|每个?礼拜|一个?星期|一个?礼拜)([^\d一两二三四五六七]*)([\d一两二三四五六七])[次天回趟场]/

/**
 * An hour that something must happen before, or after which it must not, is part of the habit and
 * not the time of a reminder.
 */
const BEFORE_HOUR = new RegExp(`${HOUR}(?:(?:之|以)?前|(?:之|以)?后[^，,]{0,3}不)`)

/** 从明天开始 */
const FROM_WHEN =
  /从?(?:[今明后]天|这周|这个?月|寒假|暑假|开学|过完年|年后|下?个?(?:周[一二三四五六日天]|月|周)|今年|明年|现在|今晚)(?:开始|起(?!床))[，,]?/

const WEEKLY = /每个?(?:周|星期|礼拜)[^，,\d]{0,6}([一两二三四五六七])[篇本场部节趟顿封幅首]/
/** 跑步定在二、四、六 */
const LISTED_DAYS = /(?<![\d一二两三四五六七八九十])[一二三四五六日](?:、[一二三四五六日]){1,5}(?![\d个十百本点次])/
export const LIMIT =
  /(?:最多|顶多|至多|不超过?|不许超|别超|只能?|控制在)[^，,]{0,3}[\d一二两三四五六七八九十半]|以内(?=$|[，,])/

const WEEKDAY = '(?:(?:周|星期|礼拜)[一二三四五六日天末][、和跟]?)'
/**
 * Two groups, as the days may come before the word that excludes them or after 除. The lookbehind
 * keeps days that follow 除 for the second group.
 */
const DAYS_OFF = new RegExp(
  `(?<!除)(${WEEKDAY}+)[^，,。]{0,2}(?:除外|不算|不用|例外|休息|歇|停|放假|不[做练跑走泡打写背看吃去喝])|除了?(${WEEKDAY}+)`,
)
/** 天天泡脚，礼拜天不算 · 每天背单词，周末休息 */
function daysOff(text: string): number {
  // Days off mean something only against a habit of every day. Without such a word the list stays
  // empty and the sum is 0.
  const [, before, after] = /每一?[天日晚早]|天天|日日/.test(text) ? (DAYS_OFF.exec(text) ?? []) : []
  // A letter counts only at the end or before a separator or the next day name. 周六、周日休息 gives 六
  // and 日, two days off.
  const days = (before ?? after ?? '').match(/[一二三四五六日天末](?=$|[、和跟周星礼])/g) ?? []
  // 周末 stands for two days: 每天背单词，周末休息 leaves a weekly target of 5.
  return days.reduce((sum, day) => sum + (day === '末' ? 2 : 1), 0)
}

const EVENING = '21:00'
/** 每天晚上问我一句抽没抽 · 八点问我一下走了没有 */
function hourOfAsking(text: string, clock: UserClock): string | undefined {
  // Only the clause that asks to be asked or reminded is read, so that an hour told elsewhere in
  // the sentence isn't taken for the reminder.
  const asking = text.split(/[，,。！!；;\s]+/).find((clause) => /问一?问?[我俺]|[提叫喊催]醒?[我俺]/.test(clause))
  if (!asking) return undefined
  const { time, about } = readWhen(asking, clock)
  // An exact time goes first, then a rough one. EVENING is the fallback for 问 alone; a plain 提醒我
  // without an hour yields no time.
  return time ?? about ?? (/问/.test(asking) ? EVENING : undefined)
}

export function newHabit(
  { world, userId, clock, text, words: typed }: Hearing,
  words: string,
  description?: string,
): Reply | undefined {
  // 一周最多一回 is no number to be reached.
  const [told = '', verb = '', times] = LIMIT.test(text) ? [] : (TIMES.exec(words) ?? TIMES.exec(text) ?? [])
  // 帮我建个每天记账的打卡，晚上九点问我一声: a part of the words may lead here.
  const off = daysOff(typed)
  // 、 is taken out of bare lists such as 二、四、六 so that readRepeat gets them in one piece. The
  // first clause with any weekdays decides, and only their number is used.
  const named = `${text}，${typed}`
    .replace(LISTED_DAYS, (list) => list.replaceAll('、', ''))
    .split(/[，,。！!；;]/)
    .map((clause) => readRepeat(clause)?.daysOfWeek?.length)
    .find(Boolean)
  // Days off win over days listed, because in 每天…周末休息 the weekday words name the exceptions.
  const days = off ? 7 - off : named
  // The count goes first, while the text still reads as it did when matched: 每周跑步三次 becomes 跑步. If
  // there was no count, `told` and `verb` are empty and the replacement changes nothing.
  const bare = words
    .replace(told, verb)
    .replace(/^把(.+)改成$|^打个?卡[：:]/, '$1')
    .replace(/^(?:我?最近)?开始|的样子|左右/g, '')
    .replace(FROM_WHEN, '')
    .replace(/^(.{2,8}?)我(?:准备|打算|想|要|每天|天天|都)*[打做练跑读]的?$/, '$1')
  // 十一点半之前睡觉: the hour belongs to it.
  const { time = hourOfAsking(text, clock) ?? hourOfAsking(typed, clock), rest } =
    BEFORE_HOUR.test(bare) || /熬夜|夜宵|宵夜|睡|上床|躺下|(?:起床?|起来)$/.test(bare)
      ? { time: undefined, rest: bare }
      : readWhen(bare, clock)
  // The name is what remains once hour, frequency and lead-in are gone. EDGES runs before the last
  // step, which looks for 要 or 想 at the very start.
  const name = rest
    .replace(QUOTES, '')
    .replace(
      /以后|每天|每日|天天|坚持|都要?|晚上(?=睡前|临睡)|这个?事儿?我?(?:想|要)?(?:坚持)?(?:下[来去])?|改成(?=.{2})|(?<=.{2})下来$/g,
      '',
    )
    .replace(/(?<=.)我(?=[打做跑练读])/, '')
    .replace(EDGES, '')
    .replace(/^我?(?:去|要|得|想|打算|准备)+(?=.{2})/, '')
  // No reply here lets callers try the next form or ask WHAT.
  if (!isName(name) || name.length > 40) return undefined
  // Compared with all habits of the user by exact name, so that saying it twice doesn't create a
  // second one.
  const known = habitsOf(world)
    .all(userId)
    .find((habit) => habit.name === name)
  if (known) return says(`${quoted(name)}已经在打卡了，做完说一声“${name}打卡”就行。`)
  // 每周写一篇读书笔记
  const [, pieces] = WEEKLY.exec(text) ?? []
  // A number of times goes before a number of pieces, as in 每周写一篇.
  const count = times ?? pieces
  // A spoken count is capped at 7 and goes before the number of days. All seven days give no
  // target at all, not a 7.
  const weeklyTarget = count ? Math.min(readNumber(count), 7) : days && days < 7 ? days : undefined
  return does(createHabitTool, { name, weeklyTarget, reminderTime: time, description })
}

/**
 * Compares by single characters, whatever their order or number. The filler letters would
 * otherwise make unrelated habits look alike.
 */
const lettersOf = (words: string) => new Set(words.slice(0, 200).replace(/[每天的了]/g, ''))
/** "今天喝了八杯水" is about "喝水". */
function habitsAbout(habits: readonly Habit[], words: string): Habit[] {
  const said = lettersOf(words)
  // At least two different letters are needed, or a name of one letter would fit almost any
  // sentence. 喝水 fits 今天喝了八杯水, because both its letters occur there.
  const fits = (one: Set<string>, other: Set<string>) => one.size > 1 && [...one].every((letter) => other.has(letter))
  const same = habits.filter(({ name }) => name === words)
  // An exact name shuts out all looser matches; otherwise either side may be the shorter one.
  return same.length ? same : habits.filter(({ name }) => fits(lettersOf(name), said) || fits(said, lettersOf(name)))
}

/**
 * checkIn hears this choice again: 全部 and 打卡 are both stripped, the name is empty, and 全部 then
 * selects every open habit.
 */
const ALL = '全部打卡'
/**
 * Also keeps out clocking in at work and places known for photos, which people call 打卡 as well. 想
 * is a wish and no deed, except within 冥想.
 */
const NO_CHECK_IN = /停[了掉]|取消|不打|[?？]|[吗呢]$|没|忘|提醒|[上下]班|老板|公司|网红|景点|餐厅|明天|怎么|(?<!冥)想/

/** 一根都没抽今天，手痒得要死，给我打个卡: what comes before tells of the day. */
const ASKED_LAST =
  /^(?=.*(?:[了过没]|今[天早晚儿]))([^]{2,}[，,。！!])(?:[给帮替]我|你|就|也|快|先|再|那|都)*(?:打个?上?卡|打上|签到|算上|算我?(?:一[天次个]|的)|记上|补一下|补上|补个?卡)[吧呗啦了]*[。!！~]*$/
/**
 * Only the part before the closing request is compared with the habits. Signs of repetition or of
 * the future in it mean a habit still to come, so nothing is checked in.
 */
function checkInTold(hearing: Hearing): Reply | undefined {
  const { clock, text, today } = hearing
  const [, told = ''] = ASKED_LAST.exec(text) ?? []
  if (!told || /每|天天|明天|想|以后|开始|起(?!来)/.test(told)) return undefined
  // 买水果花了三十，记上
  const isNamed = /打个?上?卡|签到|算[我上]/.test(text.slice(told.length))
  if (!/打个?上?卡/.test(text) && /[花付块元钱账]|吃了[\d一二三四五六七八九十]|日记|随记/.test(told)) return undefined
  const { day = today } = readWhen(told, clock)
  // The date is passed on only for an earlier day; for today it stays undefined.
  const date = day < today ? day : undefined
  const { habits, daysOf } = activeHabits(hearing)
  const open = habits.filter(({ id }) => !daysOf(id).has(day))
  const habit = likeliest(open, ({ name }) => name, told, true)?.one
  if (habit) return does(checkInHabits, { ids: [habit.id], date })
  // Without a clear match, guessing is allowed only if the closing words name a check-in. 记上 or 算上
  // could mean an expense or a note.
  const [only, ...others] = isNamed ? open : []
  if (!only) return isNamed && habits.length ? says('都打过卡了，做得真好。') : undefined
  if (others.length) {
    // Cut from the front, so that 打卡 at the end survives and the choice is still heard as a
    // check-in.
    const choices = open.slice(0, 3).map(({ name }) => `${name}打卡`.slice(-30))
    return asks('给哪个打卡？', choices)
  }
  const wanted = does(checkInHabits, { ids: [only.id], date })
  // That it is the only open habit doesn't prove that the story is about it, so the check-in is
  // attached as `wanted` and not done outright.
  return { ...asks(`${quoted(only.name)}算打卡吗？`, ['打卡', '不是']), wanted }
}

function checkIn(hearing: Hearing): Reply | undefined {
  const { clock, text, today } = hearing
  if (NO_CHECK_IN.test(text)) return undefined
  const { habits, daysOf } = activeHabits(hearing)
  const { day = today, rest } = readWhen(text, clock)
  const isOpen = ({ id }: Habit) => !daysOf(id).has(day)
  const open = habits.filter(isOpen)
  // What remains after the day, the check-in words and the polite ones is the habit's name. It may
  // well be empty, as for 打卡 alone.
  const name = rest
    .replace(
      /(?:补|已经|完成|成功)?(?:打个?卡|签到)(?:成功|完成|一下|[了啦])*|小汐|帮我?|给我?|请|把|我|的|都|全部|所有|完成/g,
      '',
    )
    .replace(EDGES, '')
    .replace(/[了啦]$|(?<=^.)了/, '')
  const date = day < today ? day : undefined
  if (!name) {
    if (!habits.length)
      return asks('还没有要打卡的习惯，建一个吗？', ['养成每天喝水的习惯', '养成早睡的习惯', '不用了'])
    if (!open.length) return says('都打过卡了，做得真好。')
    // A single open habit needs no question, and words for all take every open one.
    if (open.length === 1 || /都|全部|所有/.test(text))
      return does(checkInHabits, { ids: open.map(({ id }) => id), date })
    // Two habits and ALL keep it to three choices.
    return asks('给哪个打卡？', [...open.slice(0, 2).map((habit) => `${habit.name}打卡`.slice(-30)), ALL])
  }
  // 跑了 5 公里 is about 跑步.
  const core = [...coreOf(name)]
  const near = habits.filter((each) => core.length && core.every((letter) => coreOf(each.name).has(letter)))
  const named = habitsAbout(habits, name)
  // The looser match by core counts only if it points to a single habit, since one shared letter
  // may fit several.
  const found = named.length ? named : near.length === 1 ? near : []
  // Among those found, one still open on that day is preferred. If all are done, the reply says so
  // instead of checking in again.
  const [habit] = found.filter(isOpen)
  if (habit) return does(checkInHabits, { ids: [habit.id], date })
  if (found[0]) return says(`${quoted(found[0].name)}${date ? '那天' : '今天'}已经打过卡了。`)
  // It may be a place where people take pictures.
  if (name.length > 8 || !/^打个?卡|打个?卡(?:了|成功|一下|吧)?[。!！~]*$/.test(text)) return undefined
  // Reached only with a name of at most eight characters and 打卡 at the start or end of the text.
  // The habit is offered, not made.
  return asks(`还没有${quoted(name)}这个习惯，建一个吗？`, [`养成${name}的习惯`, '不用了'])
}

/**
 * Amounts say how much and not what: 跑5公里 is reduced to 跑, which occurs in 跑步, though the full
 * letters wouldn't fit.
 */
const AMOUNT = /[\d一两二三四五六七八九十百千半]+(?:个|多)?(?:小时|分钟|公里|[个杯次页组下步遍篇章道节里])?/g
const coreOf = (words: string) =>
  new Set(
    words
      .slice(0, 200)
      .replace(AMOUNT, '')
      .replace(/[每天的了]/g, ''),
  )

const SPANS = /[这上本]个?(?:周|星期|礼拜|月)|今[天年]|昨天|最近|一共|总共|坚持|打卡/g

export const habitWishes: readonly Wish[] = [
  {
    isSet: true,
    heard: /养成一个小习惯[^]*?习惯是[：:]([^]*)$/,
    // Without a usable name, WHAT is asked, and the entry for its answer passes the same
    // description along.
    lead: (hearing, [, words = '']) => newHabit(hearing, words, EASY) ?? says(WHAT),
  },
  { after: WHAT, lead: (hearing) => newHabit(hearing, hearing.text, EASY) },
  {
    isSet: true,
    heard: /最近一周的打卡记录|(?:漏|断)(?:了)?(?:打卡|签).*(?:怎么办|调整|重新)/,
    lead({ world, userId }) {
      const [worst] = missedLastWeek({ world, userId })
      const reply = does(tellMissedDays, {})
      // A single missed day is no reason to suggest an easier target.
      if (!worst || worst.missed.length < 2) return reply
      // One more than was kept, but at least two: 3 kept suggests 4, and 0 kept suggests 2.
      const sentence = `把${worst.habit.name}改成每周 ${Math.max(worst.kept + 1, 2)} 次`
      if (sentence.length > 30) return reply
      return {
        ...reply,
        question: `${quoted(worst.habit.name)}漏得最多，放松一点更容易坚持：`,
        choices: [sentence, '不用了'],
      }
    },
  },
  {
    heard:
      /打了?(?:几|多少)[次天]卡|打(?:过|完|了)?卡(?:了|过)?(?:吗|没有?|么|[?？])|(?:习惯|打卡).{0,8}(?:有哪些|有什么|有啥|有几个|怎么样|情况|多久|几天|多少天|记录|如何)|坚持了?(?:几天|多久|多少天)|(?:哪些|什么)(?:习惯)?(?:还)?没打卡|(?:有(?:哪些|什么)|看看|我的)(?:我的)?习惯[?？]?$/,
    lead(hearing) {
      const { world, userId, text } = hearing
      if (/上班|下班|公司/.test(text)) return undefined
      // 喝水打卡几天了 leaves 喝水. If nothing is left or no habit fits, ids stays undefined.
      const name = text.replace(/打[过完了]?卡.*$|坚持.*$|习惯.*$/, '').replace(/今天|我的?|[，,\s]/g, '')
      const found = name ? habitsAbout(habitsOf(world).all(userId), name) : []
      return does(tellHabits, { ids: found.length ? found.map(({ id }) => id) : undefined })
    },
  },
  {
    // 我这周跑了几次 · 今天药吃了没
    heard:
      /^(?!.*(?:[，,]|钱|[元块]|提醒|[他她])).{2,20}(?:(?:(?<![前这过])几|多少)[次天回趟]|[了过]没有?|([一-龥])没\1)(?:了|啊|呀|来着)?[?？]*$/,
    lead(hearing) {
      const { text, today } = hearing
      // Counting words and spans are cut so that mostly the activity remains: 我这周跑了几次 becomes 我跑了.
      const asked = text
        .replace(/(?:几|多少)[次天回趟].*$|[了过]没有?[?？]*$|没(?=[一-龥][呀啊]?[?？]*$)/g, '')
        .replace(SPANS, '')
      const { habits } = activeHabits(hearing)
      // 这个礼拜走了几天, of 晚饭后散步
      const only =
        habits.length === 1 && /(?:几|多少)[次天回趟][了啊呀来着]*[?？]*$/.test(text) && asked.length < 4
          ? habits[0]
          : undefined
      const habit = likeliest(habits, ({ name }) => name, asked, true)?.one ?? only
      // A span matters only to a count. 吃了没 is told without one.
      const span = /几|多少/.test(text) ? periodIn(text, today) : undefined
      return habit && does(tellHabits, { ids: [habit.id], span })
    },
  },
  { heard: ASKED_LAST, lead: checkInTold },
  {
    heard: /习惯|打卡|监督|督促|每[天日周晚].*[，,]/,
    lead(hearing) {
      const { text } = hearing
      // Reminder words without 养成 or 习惯 ask for a reminder and not for a habit.
      if (NO_HABIT.test(text) || (/提醒|喊我|叫我|闹钟/.test(text) && !/养成|习惯/.test(text))) return undefined
      // What stands before a closing request is tried first, then each form in order. Empty
      // captures stay in the list, so `found` also tells whether any form matched at all.
      const found = [wishBefore(text, HABIT_LAST) ?? [], ...NEW_HABIT.map((form) => form.exec(text)?.[1] ?? [])].flat()
      for (const words of found) {
        const reply = newHabit(hearing, words)
        if (reply) return reply
      }
      // A form matched but gave no name, so the wish is clear and only the habit is lacking.
      return found.length ? says(WHAT) : undefined
    },
  },
  { heard: /打个?卡|签到/, lead: checkIn },
  {
    // 我每个星期要跟我爸视频两回
    isOffer: true,
    heard:
      /^我[^，,。]{0,3}每(?:天|晚|周|个?星期|个?礼拜)[^，,。]{0,2}(?:要|想|得|打算)((?!.*(?:[了过]|上班|上课|[?？]))[^，,。]{2,20})$/,
    lead(hearing, [, words = '']) {
      const wanted = newHabit(hearing, words)
      // newHabit may answer with words alone, for instance when the habit exists already. Without
      // deeds there is nothing to offer.
      return wanted?.deeds && { ...asks('要养成习惯，一起打卡吗？', ['一起打卡', '不用了']), wanted }
    },
  },
  { heard: /^[^]{2,40}$/, lead: noteTold },
]
