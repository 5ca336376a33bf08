/** 今天有什么安排 · 我的待办有哪些 · 明天下午三点提醒我取快递 */
import { quoted } from '../steward/wording.ts'
import { repeatedOf } from '../tools/scheduleTools.ts'
import { moveTodos } from '../tools/todoChanges.ts'
import { tellDay, tellDays, tellOpen, tellTodo } from '../tools/todoTools.ts'
import { dayAfter } from '../userClock.ts'
import { aheadWishes } from './aheadWishes.ts'
import { keepPlan } from './byGist/planning.ts'
import { ORDER } from './byGist/todoName.ts'
import { findNamed, findTodos } from './findTodos.ts'
import { asMeant } from './listenTo.ts'
import { PART_OF_DAY, POLITE, REMIND, withoutReasons } from './phrases.ts'
import { readTasks, WHEN } from './readTasks.ts'
import { mondayOf, readWhen } from './readWhen.ts'
import { todoDoneWishes } from './todoDoneWishes.ts'
import { todoOffers } from './todoOffers.ts'
import { does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

const WHAT = '提醒你做什么？'

const PLANS =
  /^.{2,8}(?:还有|都有|有)(?:点)?(?:什么|啥|哪些)(?:事儿?|安排)?(?:吗|呢|啊|呀)?[?？。]?$|(?:几点|什么时候|啥时候)(?:叫|提醒|喊).{0,8}[?？来]|(?:有(?:什么|啥|哪些|没有)?|什么|啥|的(?!事))(?:安排|待办|事情?|计划|日程|任务|要做)(?:要做|要忙|吗|呢|没有?|来着)?[?？。]?$|(?:安排|日程|待办)(?:发|拿)?给?我?看(?:看|一?下)$|还剩(?:哪些|什么|啥)|是不是[忘漏]了(?:什么|啥)|要做(?:什么|啥|哪些)|有(?:什么|啥|哪些)要[干做办忙]|^(?:看看|看一?下|查看|列出)?(?:我的)?(?:待办|日程|安排)(?:列表|清单)?[。?？]?$|(?:待办|安排)(?:都)?有(?:哪些|什么|啥)|(?:还有)?(?:什么|哪些|啥)(?:事情?|待办|任务)?(?:还)?没(?:有)?(?:做|完成)|^.{2,12}有(?:别的|其他的?)(?:事|安排)|^.{2,12}(?:(?:有空|忙)[吗么]|忙不忙?|有没有(?:空|事|安排))[?？]?$/
const SPANS = /(下|这|本)?个?(?:一)?(?:周|星期|礼拜)(?![一二三四五六日天末\d])|最近|(?:这|未来|接下来)几天/

function tellPlans(hearing: Hearing): Reply | undefined {
  const { text, clock, today } = hearing
  // 加到 or 记进 puts something on the list, even where the message also mentions 待办.
  if (/[加记放写列](?:到|进)/.test(text)) return undefined
  const span = SPANS.exec(text)
  const [spokenOf] = text.startsWith('那天') ? findTodos(hearing, '') : []
  const { day = spokenOf?.date, rest } = readWhen(text.replace('现在', ''), clock)
  // 改到周四了，医生临时有事
  if (rest.length > 16 || (/[，,]/.test(text) && /了|[^没]有事$/.test(text))) return undefined
  // Saturday and Sunday
  if (/周末/.test(text) && day) return does(tellDays, { from: day, days: 2, name: '周末' })
  if (!span && !day && /待办|任务|没(?:做|完成)/.test(text)) return does(tellOpen, {})
  if (!span || day) return does(tellDay, { date: day })
  const [name, week] = span
  // 最近, 这几天 and a bare 一周 capture no 下, 这 or 本, so they run seven days from today. 这周 and 下周 start
  // on a Monday instead, which for 这周 may already be past.
  if (!week) return does(tellDays, { from: today, days: 7, name: '接下来一周' })
  const monday = mondayOf(today)
  return does(tellDays, { from: week === '下' ? dayAfter(monday, 7) : monday, days: 7, name })
}

export const todoWishes: readonly Wish[] = [
  { heard: ORDER, lead: keepPlan },
  ...aheadWishes,
  {
    // An hour alone answers "几点提醒你？"; the todo stands already.
    heard: /^.{2,16}$/,
    lead(hearing) {
      // 好，后天 15:00 提醒你「…」
      if (!hearing.question.endsWith(WHEN) && !/^好，.*提醒你「/.test(hearing.question)) return undefined
      const [todo] = findTodos(hearing, '')
      // "六点半" of getting up is no evening.
      const isEarly = todo?.title.startsWith('起床')
      // 起床 is added only so that readWhen takes the hour for a morning one. It has to be stripped
      // again below, or isOnlyHour would fail.
      const said = isEarly ? `${hearing.text}起床` : hearing.text
      const { time, about, day, rest } = readWhen(said, hearing.clock, todo?.date)
      const at = time ?? about
      const isOnlyHour = !rest.replace(new RegExp(`${PART_OF_DAY}|起床$|吧|就|提醒我?|[，,。\\s]`, 'g'), '')
      return todo && at && isOnlyHour
        ? does(moveTodos, { ids: [todo.id], date: day ?? todo.date, time: at })
        : undefined
    },
  },
  ...todoDoneWishes,
  {
    // 带伞几点提醒的
    heard: /^(.{1,16}?)(?:是|在)?(?:几点|什么时候|啥时候|哪天)(?:提醒|叫|喊|开始)?我?(?:的|来着|啊|呀)*[?？]*$/,
    lead(hearing, [, words = '']) {
      const [todo] = findTodos(hearing, words.replace(/^那/, ''))
      return todo && !/今天|明天|后天/.test(words) ? does(tellTodo, { id: todo.id }) : undefined
    },
  },
  {
    // 房租提醒弄好没有 · 交报告那条还在不
    heard:
      /^(.{1,16}?)的?(?:提醒|待办)?(?:(?:[弄设定加]好|[记加定设]上|记下来?|定|设|加|记|改)了?(?:没有?|吗)|还?在(?:不在?|吗))[?？。]*$/,
    lead(hearing, [said = '', words = '']) {
      const [todo] = findTodos(hearing, words)
      const [one] = findNamed(repeatedOf(hearing.world, hearing.userId), words)
      if (!one && !todo)
        return /提醒/.test(said) ? says(`还没有${quoted(words)}的提醒。说说哪天几点，我来定。`) : undefined
      if (!one) return does(tellTodo, { id: todo!.id })
      return says(`在的，${one.when}，${quoted(one.title)}${one.isWaiting ? '，等你点确认' : ''}。`)
    },
  },
  { heard: PLANS, lead: tellPlans },
  {
    heard: /^那?(.{2,5})呢[?？]?$/,
    lead({ clock }, [, words = '']) {
      const { day, rest } = readWhen(words, clock)
      return day && !rest ? does(tellDay, { date: day }) : undefined
    },
  },
  ...todoOffers,
  {
    // 半小时后叫我
    heard: new RegExp(`${REMIND}[吧。!！~\\s]*(?:[，,]|$)`),
    lead(hearing) {
      const { clock } = hearing
      const text = withoutReasons(hearing.text)
      const rest = readWhen(text, clock).rest.replace(/^早上/, '')
      // The pattern spans the whole rest, so this entry takes only requests that name nothing to
      // do. 半小时后叫我关火 still has 关火 left and is passed over.
      if (!new RegExp(`^${POLITE}${REMIND}[吧，,。!！~\\s]*$`).test(rest)) return undefined
      // 明早叫我
      return /早.*[叫喊]我/.test(text)
        ? readTasks({ ...hearing, text: `${text}起床` })
        : (readTasks(hearing) ??
            (/谁|来着|[吗呢?？]$/.test(hearing.words)
              ? undefined
              : keepPlan({ ...hearing, text: asMeant(hearing.words) })) ??
            says(WHAT))
    },
  },
  { heard: /提醒|叫|喊|催|通知|待办|记|忘|提前|安排|[排列]一?[下个]|日程|日历|加[上一个件条]/, lead: readTasks },
  {
    after: WHAT,
    // The answer is put behind the message before it: 半小时后叫我, then 关火, is read as 半小时后叫我关火.
    lead: (hearing, [title = '']) =>
      title.length <= 40 ? readTasks({ ...hearing, text: `${asMeant(hearing.earlier[0] ?? '')}${title}` }) : undefined,
  },
  {
    after: WHEN,
    lead(hearing) {
      const { text } = hearing
      if (/^(?:几点|什么时候)?(?:都行|都可以|随便|不用了?|看着办|无所谓)[吧啊。]*$/.test(text))
        return says('好，那就不定几点，放在那天的待办里。')
      // 跟牙医放一起就行
      const [, beside = ''] = /^就?[跟和](.{1,12}?)(?:放|排)?在?一起/.exec(text) ?? []
      const [todo, other] = beside ? [findTodos(hearing, '')[0], findTodos(hearing, beside)[0]] : []
      return todo && other && does(moveTodos, { ids: [todo.id], date: other.date, time: other.time ?? undefined })
    },
  },
]
