/** 湿巾买好了 · 遛弯回来了，今天这个算上 · 年检完事儿了，二百三: what one has done, under whatever name it stands. */
import { inDigits, numbersInDigits } from '../../plugins/finance/readAmounts.ts'
import { quoted } from '../../steward/wording.ts'
import { checkInHabits } from '../../tools/habitTools.ts'
import { isReminder } from '../../tools/remindBefore.ts'
import { repeatedOf, stopSchedule } from '../../tools/scheduleTools.ts'
import { completeTodo } from '../../tools/todoTools.ts'
import { dayAfter } from '../../userClock.ts'
import { activeHabits } from '../activeHabits.ts'
import { lastNaming } from '../findTodos.ts'
import { justNamed } from '../justSaidWishes.ts'
import { keepTold } from '../keepWishes.ts'
import { likeliest } from '../likeliest.ts'
import { tickOff } from '../listChangeWishes.ts'
import { readWhen } from '../readWhen.ts'
import { noteTold } from '../toldOfPlans.ts'
import { asks, does, says, type Hearing, type Reply } from '../Wish.ts'
import { bookBill, IS_MONEY } from './keeping.ts'
import { ASKS_TO_REMIND, clausesOf } from './readPlan.ts'

interface Plan {
  id: string
  title: string
  isHabit: boolean
  /** May well have been done today. */
  isDue: boolean
}

function plansOf(hearing: Hearing): Plan[] {
  const { today } = hearing
  const { habits, daysOf } = activeHabits(hearing)
  return [
    ...habits.map(({ id, name }) => ({ id, title: name, isHabit: true, isDue: !daysOf(id).has(today) })),
    // 领完了 means the thing, and what reminds of it goes with it.
    ...hearing
      .todos()
      .filter((todo) => !isReminder(todo))
      .map(({ id, title, date }) => ({ id, title, isHabit: false, isDue: date <= today })),
  ]
}

/** 车险续好了，3420 · 胶带买回来了，两箱86 */
const COST = /[，,\s](?:一?共|总共|才)?(?:[\d两一]+[^\d，,]{1,2})?(\d{2,}(?:\.\d+)?)(?:元|块)?(?=$|[，,。！!])/

/**
 * One hit drops its whole clause. 不买了 is caught as well: given up is not done.
 */
const NOT_DONE = /还没|没有?[装买做写交取拿背看读练]|没得?货|[缺断]货|卖完|[买找]不到|不[一-龥]{1,2}了/
/** Clauses that tell of something done: 湿巾买好了，裤子还没装 */
const doneIn = (text: string) =>
  clausesOf(text)
    .filter((clause) => !NOT_DONE.test(clause))
    .join('，')

/** What it has cost is booked as well. */
function tick({ id, title, isHabit }: Plan, hearing: Hearing): Reply {
  // A habit is only checked in: a sum told along with it is not booked here.
  if (isHabit) return does(checkInHabits, { ids: [id] })
  // The sum must follow a comma or a space, have two digits or more, and end its clause. In
  // 胶带买回来了，两箱86 the count 两箱 is skipped and 86 is taken.
  const [, cost = ''] = COST.exec(numbersInDigits(inDigits(hearing.text))) ?? []
  // 去买胶带 becomes 胶带, but 买菜 stays whole, since two characters must be left.
  const thing = title.replace(/^[去买要得]+(?=..)/, '')
  // With a cost, a short sentence such as 胶带花了86元 is made up for `bookBill`, so the bill is named
  // after the plan. Without one, the words are handed on whole, and only if they speak of money.
  const text = cost ? `${thing}花了${cost}元` : IS_MONEY.test(hearing.text) ? hearing.text : ''
  const paid = (text && bookBill({ ...hearing, text }, true)?.deeds) || []
  // `tickOff` below brings the completion itself, so one that comes with the bill is left out.
  const bills = paid.filter(({ tool }) => tool.name !== completeTodo.name)
  return { deeds: [...tickOff({ id, title }, doneIn(hearing.text)).deeds!, ...bills] }
}

/**
 * A habit already checked in today gets no question, as there is nothing left to tick.
 */
const ask = (plan: Plan, hearing: Hearing): Reply =>
  plan.isHabit && !plan.isDue
    ? says(`${quoted(plan.title)}今天打过卡了，做得真好。`)
    : { ...asks(`${quoted(plan.title)}做完了吗？`, ['勾掉', '不是']), wanted: tick(plan, hearing) }

/** 搞定了 */
const IS_BARE = /^(?:都|已经|我|全部?)*(?:[做弄搞办忙写背跑练学看][完好定]|搞定|完成|好|ok|done)[了啦]*[。!！~]*$/i

/**
 * Tries the title first, then a number, then what was last named. It reads `told`, so a thing
 * named only in an undone clause is not found by its title.
 */
function findPlan(plans: readonly Plan[], told: string, hearing: Hearing): Plan | undefined {
  const named = likeliest(plans, ({ title }) => title, told)?.one
  if (named) return named
  // 100个背完啦 · 单词100个
  const [count = ''] = /\d{2,}/.exec(told) ?? []
  // The number must stand alone in the title: 100 finds 单词100个 but not 1000个.
  const counted = count && new RegExp(`(?<!\\d)${count}(?!\\d)`)
  // Only words that say nothing but 搞定了 or the like may lean on what was named before. Anything
  // longer may be about something else.
  const last = IS_BARE.test(hearing.text) ? lastNaming(hearing) : ''
  return plans.find(({ title }) => (counted && counted.test(title)) || last.includes(quoted(title)))
}

function finishPlan(plan: Plan, hearing: Hearing): Reply {
  const { text } = hearing
  const name = quoted(plan.title)
  // 写完两份了，还剩一份 · 水费交了，电费还没
  const isOpen =
    /还[剩差](?:[\d一两三四五六半几]|点)/.test(text) ||
    clausesOf(text).some((each) => /没/.test(each) && likeliest([plan], ({ title }) => title, each, true))
  if (!plan.isHabit && isOpen) return says(`好，${name}先留着，都做完了说一声。`)
  if (plan.isHabit && !plan.isDue) return says(`${name}今天打过卡了，做得真好。`)
  return { ...tick(plan, hearing), question: name }
}

/** What comes again is ticked off nowhere. */
function finishRepeated(hearing: Hearing): Reply | undefined {
  const { world, userId, text } = hearing
  // The looser match is tried only on words under ten characters.
  const again = likeliest(repeatedOf(world, userId), ({ title }) => title, text, text.length < 10)?.one
  if (!again) return undefined
  // 眼药水停了，医生说好了
  if (/停|不用/.test(text)) return does(stopSchedule, { id: again.id })
  const said = `好，今天的${quoted(again.title)}做过了，下次照样提醒你。`
  // 血压量过了，高压138低压86
  return /血[压糖]|体[温重].*\d/.test(text) && /\d{2}/.test(text)
    ? { ...keepTold(hearing), said: `\n\n${said}` }
    : says(said)
}

/** Whoever says more tells a story. */
const SHORT = 16
const MOST_CHOICES = 4
/** Days from now within which something may be done early. */
const SOON = 7

/** 遛弯回来了，今天这个算上: what was done stands there under a name of its own. */
function askWhich(plans: readonly Plan[], hearing: Hearing): Reply | undefined {
  const due = plans.filter(({ isDue }) => isDue)
  const [only, ...others] = due
  // Exactly sixteen characters still pass. 遛弯回来了，今天这个算上 has twelve, so it may be asked about.
  if (!only || hearing.text.length > SHORT || /[?？]|没|钱/.test(hearing.text)) return undefined
  if (!others.length) return ask(only, hearing)
  // Several are due and none is picked, so this question carries no deeds. Those beyond the first
  // four are not shown.
  const choices = due.map(({ title, isHabit }) => `${title}${isHabit ? '打卡' : '做完了'}`)
  return asks('是哪一件？', choices.slice(0, MOST_CHOICES))
}

/**
 * The order matters: each step returns as soon as it has a reply, and each later one knows less
 * about what was meant. From the looser match on, plans are only asked about, never ticked at
 * once.
 */
export function finish(hearing: Hearing, isSure: boolean): Reply | undefined {
  const { text, today } = hearing
  // 烤上了，再过二十五分钟叫我
  if (text.search(ASKS_TO_REMIND) >= 0 && readWhen(text, hearing.clock).time && !/不用|别/.test(text)) return undefined
  const noted = noteTold(hearing)
  if (noted) return noted
  const plans = plansOf(hearing)
  const told = doneIn(text)
  const plan = findPlan(plans, told, hearing)
  if (plan) return finishPlan(plan, hearing)
  const repeated = finishRepeated(hearing)
  if (repeated) return repeated
  // 一根没抽: perhaps 不抽烟
  const isNear = isSure || (text.length < SHORT && clausesOf(text)[0]!.length < 10)
  // The same titles again, matched more loosely, since the strict search in `findPlan` came back
  // empty.
  const guess = isNear ? likeliest(plans, ({ title }) => title, told, true)?.one : undefined
  if (guess) return ask(guess, hearing)
  // 已经放包里了, right after 明早带饭卡
  const last = text.length < 14 && !/没|不/.test(text) ? justNamed(hearing) : undefined
  // 今天改了第三章, right after 3月12日答辩
  if (last && last.date <= dayAfter(today, SOON)) return ask({ ...last, isHabit: false, isDue: true }, hearing)
  // Asking about whatever is due needs no likeness to the words at all, so the caller must be sure
  // that something was done.
  return isSure ? askWhich(plans, hearing) : undefined
}
