/** What one has done, habits and goals. */
import { asksSomething } from '../../assistant/answerTo.ts'
import { clauseAbout } from '../../gist/gistOf.ts'
import { inDigits, numbersInDigits } from '../../plugins/finance/readAmounts.ts'
import { listGoals } from '../../resources/goals.ts'
import { habitBook, habitsOf } from '../../resources/habits.ts'
import { quoted } from '../../steward/wording.ts'
import { activeGoals, tellGoals } from '../../tools/goalTools.ts'
import { checkInHabits, tellHabits } from '../../tools/habitTools.ts'
import { isReminder } from '../../tools/remindBefore.ts'
import { repeatedOf, stopSchedule } from '../../tools/scheduleTools.ts'
import { completeTodo } from '../../tools/todoTools.ts'
import { lastNaming } from '../findTodos.ts'
import { newGoal, VICES } from '../goalWishes.ts'
import { newHabit } from '../habitWishes.ts'
import { justNamed } from '../justSaidWishes.ts'
import { likeliest, piecesOf } from '../likeliest.ts'
import { withoutReasons } from '../phrases.ts'
import { readEnd } from '../readEnd.ts'
import { namedDay } from '../reckonWishes.ts'
import { noteTold } from '../toldOfPlans.ts'
import { asks, does, says, type Hearing, type Reply } from '../Wish.ts'
import { bookBill, IS_MONEY } from './keeping.ts'
import { OTHERS_STRIVE } from './planName.ts'
import { clausesOf } from './readPlan.ts'

/** 搞定了 */
const IS_BARE = /^(?:都|已经|我|全部?)*(?:[做弄搞办忙写背跑练学看][完好定]|搞定|完成|好|ok|done)[了啦]*[。!！~]*$/i

/** Whoever says more tells a story. */
const SHORT = 16
const MOST_CHOICES = 4
/** 车险续好了，3420 · 胶带买回来了，两箱86 */
const COST = /[，,](?:一?共|总共|才)?(?:[\d两一]+[^\d，,]{1,2})?(\d{2,}(?:\.\d+)?)$/

/** 彩泥已经塞书包里了 */
export function finish(hearing: Hearing, isSure: boolean): Reply | undefined {
  const { world, userId, text, today } = hearing
  const noted = noteTold(hearing)
  if (noted) return noted
  const { describe, daysOf } = habitBook(world, userId)
  const habits = habitsOf(world)
    .all(userId)
    .filter((habit) => describe(habit).isActive)
  const all = [
    ...habits.map(({ id, name }) => ({ id, title: name, isHabit: true })),
    // 领完了 means the thing, and what reminds of it goes with it.
    ...hearing.todos().flatMap((todo) => (isReminder(todo) ? [] : { id: todo.id, title: todo.title, isHabit: false })),
  ]
  const isDue = (id: string) => hearing.todos().some((todo) => todo.id === id && todo.date <= today)
  const tick = ({ id, isHabit }: (typeof all)[0]) =>
    isHabit ? does(checkInHabits, { ids: [id] }) : does(completeTodo, { id })
  const tickPaid = (one: (typeof all)[0]): Reply => {
    const [, cost = ''] = COST.exec(numbersInDigits(inDigits(text))) ?? []
    const bill = cost ? `${one.title.replace(/^[去买要得]+(?=..)/, '')}花了${cost}元` : IS_MONEY.test(text) ? text : ''
    const paid = one.isHabit || !bill ? undefined : bookBill({ ...hearing, text: bill }, true)
    const bills = paid?.deeds?.filter(({ tool }) => tool.name !== completeTodo.name) ?? []
    return { deeds: [...tick(one).deeds!, ...bills] }
  }
  // 湿巾买好了，裤子还没装
  const told = clausesOf(text)
    .filter((clause) => !/还没|没有?[装买做写交取拿]|不[一-龥]{1,2}了/.test(clause))
    .join('，')
  const [count = ''] = /\d{2,}/.exec(told) ?? []
  const one =
    likeliest(all, ({ title }) => title, told)?.one ??
    // 100个背完啦 · 单词100个
    all.find(({ title }) => count && new RegExp(`(?<!\\d)${count}(?!\\d)`).test(title)) ??
    all.find(({ title }) => IS_BARE.test(text) && lastNaming(hearing).includes(quoted(title)))
  // 写完两份了，还剩一份
  const isOpen = clausesOf(text).some(
    (each) => /没/.test(each) && one && likeliest([one], ({ title }) => title, each, true),
  )
  // 水费交了，电费还没
  if (one && !one.isHabit && (isOpen || /还[剩差](?:[\d一两三四五六半几]|点)/.test(text)))
    return says(`好，${quoted(one.title)}先留着，都做完了说一声。`)
  if (one?.isHabit && daysOf(one.id).has(today)) return says(`${quoted(one.title)}今天打过卡了，做得真好。`)
  if (one) {
    return { ...tickPaid(one), question: quoted(one.title) }
  }
  // What comes again is ticked off nowhere.
  const again = likeliest(repeatedOf(world, userId), ({ title }) => title, text, text.length < 10)?.one
  // 眼药水停了，医生说好了
  if (again && /停|不用/.test(text)) return does(stopSchedule, { id: again.id })
  if (again) return says(`好，今天的${quoted(again.title)}做过了，下次照样提醒你。`)
  // 一根没抽: perhaps 不抽烟
  const guess =
    isSure || clausesOf(text)[0]!.length < 10 ? likeliest(all, ({ title }) => title, told, true)?.one : undefined
  // 已经放包里了, right after 明早带饭卡
  const named = guess ? undefined : justNamed(hearing)
  const last = named && text.length < 14 && !/没|不/.test(text) && { ...named, isHabit: false }
  if (last) return { ...asks(`${quoted(last.title)}做完了吗？`, ['勾掉', '不是']), wanted: tick(last) }
  if (guess) return { ...asks(`${quoted(guess.title)}做完了吗？`, ['勾掉', '不是']), wanted: tickPaid(guess) }
  // 遛弯回来了，今天这个算上: what was done stands there under a name of its own.
  const open = all.filter(({ id, isHabit }) => (isHabit ? !daysOf(id).has(today) : isDue(id)))
  const [only, ...others] = open
  if (!only || !isSure || text.length > SHORT || /[?？]|没/.test(text)) return undefined
  return others.length
    ? asks(
        '是哪一件？',
        open.slice(0, MOST_CHOICES).map(({ title, isHabit }) => `${title}${isHabit ? '打卡' : '做完了'}`),
      )
    : { ...asks(`${quoted(only.title)}做完了吗？`, ['勾掉', '不是']), wanted: tick(only) }
}

export const EACH = /每[天日周晚早个次]|天天|一天|[一每]周[\d一二两三四五六七]/
/** …，你帮我看着点 */
const TO_WATCH =
  /[，,。！!]*(?:你|帮我|给我|替我|来|请)*(?:监督|督促|盯|看(?=[着住到一点])|数(?=着)|记(?=[着录一个])|track|打个?卡|提醒|管(?=着)|问(?=我)|陪(?=我)|催(?=我)|算(?=着))(?:着|到|住|一?下|点儿?|我)*[^，,]{0,8}$/i

/** …，今天的打完了 · 今天算第一天 */
function withToday(reply: Reply | undefined, text: string): Reply | undefined {
  const { name = '' } = (reply?.deeds?.[0]?.input ?? {}) as { name?: string }
  return name && name.length < 26 && /今[天儿][^，,]*(?:[完过够好]了|第一天|算)/.test(text)
    ? { ...reply, question: '今天的也算上吗？', choices: ['打卡', '不用了'] }
    : reply
}

/** 青菜就不经放 sounds like one. */
const IS_HABIT =
  /每|天天|日日|晚晚|(?<!同)一[天日周]|一个?(?:星期|礼拜)|点[^，,]{0,3}[前睡起床]|[周一二三四五六日]{2}|[一二三四五六日]、|想|要|得|以后|往后|坚持|戒|不.{1,4}了|习惯|打卡|工作日|睡前|不[点买吃喝玩刷碰]|少|开始|监督|盯|数|记/

export function keepHabit(hearing: Hearing): Reply | undefined {
  const { text } = hearing
  if (OTHERS_STRIVE.test(text) || !IS_HABIT.test(text) || /你(?:觉得|说呢)/.test(text)) return undefined
  const [vice, verb = ''] =
    (/戒|改掉|别让我|不(?:再|想|能|要|许|喝|抽|吃|点|碰|玩|打|刷|熬)/.test(text) &&
      VICES.find(([name]) => name.test(text))) ||
    []
  if (vice) return withToday(newHabit(hearing, `不${verb}${vice.exec(text)![0]}`), text)
  const clauses = clausesOf(withoutReasons(text).replace(TO_WATCH, '')).filter(
    (clause) =>
      !/^[你您]?每天$|^(?:每天)?打个?卡$|^(?:每天|你|帮我|给我)*(?:记|看|数|盯|监督|问)|[跟和给][你您](?:说|讲|报)/.test(
        clause,
      ),
  )
  const often = clauses.filter((clause) => EACH.test(clause))
  const best = clauseAbout((often.length ? often : clauses).join('，'), 'habit')
  // 泡脚这个事想坚持下来，每天晚上都泡: the first clause says what.
  const told = piecesOf(best.replace(EACH, '')).length > 1 ? best : (clauses.find((clause) => clause !== best) ?? best)
  const [, bare = ''] =
    /^(?:(?:医生|大夫|老师|教练|爸|妈|老婆|老公)(?:让|叫|说))?(?:我)?(?:想|要|打算|准备|寻思|决定|希望|往后|以后)*([^]+)$/.exec(
      told ?? '',
    ) ?? []
  const made = bare.length > 1 ? newHabit(hearing, bare.replace(/^(?:每天|天天)?(?:都)?(?:想|要)/, '')) : undefined
  const [deed] = made?.deeds ?? []
  if (!deed) return made
  return withToday(made, text)
}

const LONGEST = 30
const NUMBERED = /[\d一二两三四五六七八九十百千万]/
const ASIDE = /flag|目标|你|帮我|看这|省得|免得|虽然|就行|这次|一定/i

export function keepGoal(hearing: Hearing): Reply | undefined {
  const { text, today } = hearing
  if (OTHERS_STRIVE.test(text)) return undefined
  const all = clausesOf(text)
    .filter((each) => !ASIDE.test(each) || /\d/.test(each))
    .join('，')
  const clause = clauseAbout(all, 'goal')
  // 我想半年攒两万块，自己开个小店: what follows may tell what it is for.
  const [first = '', ...others] = clausesOf(all.slice(all.indexOf(clause)))
  const whole =
    first.length + (others[0]?.length ?? 0) < LONGEST && others.length === 1 && !ASIDE.test(others[0]!)
      ? `${first}，${others[0]}`
      : first
  const reply = newGoal(hearing, all.length <= LONGEST ? all : whole)
  // 搁下二十年了 is no end.
  const ahead = clausesOf(text).filter((each) => !/[了过]$/.test(each))
  // 到年底想存五万块，明年换车用: its own clause names the end.
  const { targetDate = readEnd(hearing, ahead.join('，')).targetDate } = readEnd(hearing, clause)
  const end = targetDate ?? (/考/.test(text) ? namedDay(text, today) : undefined)
  // 已经读了 6 本 · 现在手上有两万三
  const description = clausesOf(text).find(
    (each) => /^(?:我)?(?:已经|现在|目前|手上)/.test(each) && NUMBERED.test(each),
  )
  return (
    reply && {
      ...reply,
      deeds: reply.deeds?.map(({ tool, input }) => ({
        tool,
        input: { ...(input as object), ...(end && { targetDate: end }), ...(description && { description }) },
      })),
    }
  )
}

export function tellProgress(hearing: Hearing): Reply {
  const told = asksSomething(hearing.text) ? undefined : noteTold(hearing)
  if (told) return told
  const { world, userId, text } = hearing
  const habits = habitsOf(world).all(userId)
  const goals = activeGoals(listGoals(world, userId))
  const all = [
    ...habits.map(({ id, name }) => ({ id, name, isHabit: true })),
    ...goals.map(({ id, title }) => ({ id, name: title, isHabit: false })),
  ]
  const one = likeliest(all, ({ name }) => name, text)?.one
  // 喝了两杯了
  if (one?.isHabit && !asksSomething(text))
    return {
      ...asks(`${quoted(one.name)}今天算打卡吗？`, ['打卡', '还没']),
      wanted: does(checkInHabits, { ids: [one.id] }),
    }
  if (one) return one.isHabit ? does(tellHabits, { ids: [one.id] }) : does(tellGoals, { id: one.id })
  if (!habits.length || /目标|flag/i.test(text)) return does(tellGoals, {})
  if (!goals.length || /打卡|习惯|[几多]少?[天次]/.test(text)) return does(tellHabits, {})
  return { deeds: [...does(tellGoals, {}).deeds!, ...does(tellHabits, {}).deeds!] }
}
