/** 把冥想改成每周五次 · 那个习惯应该叫… · 读书那个目标到明年年底 · 把跑步这个习惯删掉 */
import { listGoals } from '../resources/goals.ts'
import { habitsOf } from '../resources/habits.ts'
import { quoted } from '../steward/wording.ts'
import { isName } from '../tools/fields.ts'
import { activeGoals, changeGoal, deleteGoal } from '../tools/goalTools.ts'
import { changeHabitTool, deleteHabit } from '../tools/habitTools.ts'
import { dayAfter, daysBetween } from '../userClock.ts'
import { findTodos, lastNaming } from './findTodos.ts'
import { EDGES, POLITE, QUOTES } from './phrases.ts'
import { readEnd } from './readEnd.ts'
import { readNumber, readWhen } from './readWhen.ts'
import { DELETIONS } from './todoChangeWishes.ts'
import { asks, does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

interface Plan {
  kind: '习惯' | '目标'
  id: string
  name: string
  /** Of a goal. */
  end?: string | null
}

const KIND = /习惯|打卡|目标|flag/i
const POINTING =
  /刚[才刚]|[这那](?:一?个|条|件)?|名?叫(?:做|作)?|习惯|打卡|目标|flag|名[字称]|标题|期限|截止日期|deadline|时间|频率|次数|的|我|把|将|它/gi
const lettersOf = (words: string) => new Set(words.slice(0, 200).replace(/[每天的了完]/g, ''))

/** By its name, by its kind, or as the one that 小汐 has spoken of last. */
function findPlans(hearing: Hearing, words: string): Plan[] {
  const { world, userId } = hearing
  const [said] = KIND.exec(words) ?? []
  const kind = said && (/习惯|打卡/.test(said) ? '习惯' : '目标')
  const plans: Plan[] = [
    ...habitsOf(world)
      .all(userId)
      .map(({ id, name }) => ({ kind: '习惯' as const, id, name })),
    ...activeGoals(listGoals(world, userId)).map(({ id, title, targetDate }) => {
      return { kind: '目标' as const, id, name: title, end: targetDate }
    }),
  ].filter((plan) => !kind || plan.kind === kind)
  const bare = words.replace(QUOTES, '')
  const named = bare !== words ? plans.filter(({ name }) => bare.includes(name)) : []
  if (named.length) return named
  const wanted = bare.replace(POINTING, '').replace(EDGES, '')
  // With nothing left but pointing words, the plans quoted in the last naming count. If there are
  // none, 那个习惯 yields every habit, so that withPlan can ask, while 那个 alone yields an empty list.
  if (!wanted) {
    const spokenOf = plans.filter(({ name }) => lastNaming(hearing).includes(quoted(name)))
    return spokenOf.length || !kind ? spokenOf : plans
  }
  if (!kind && findTodos(hearing, words).length) return []
  const same = plans.filter(({ name }) => name === wanted)
  // One set must lie wholly within the other and hold at least two letters, else a single shared
  // letter would make a match. 读书 finds 每天读书半小时, since 读 and 书 are both in it.
  const [letters, fits] = [
    lettersOf(wanted),
    (one: Set<string>, other: Set<string>) => one.size > 1 && [...one].every((letter) => other.has(letter)),
  ]
  return same.length
    ? same
    : plans.filter(({ name }) => fits(letters, lettersOf(name)) || fits(lettersOf(name), letters))
}

/** With the one that is meant, or asks which. */
function withPlan(
  hearing: Hearing,
  which: string,
  sentence: (name: string) => string,
  act: (plan: Plan) => Reply | undefined,
): Reply | undefined {
  // The act runs just when exactly one plan fits. Several lead to a question, and so does none if
  // a kind was named, since the plans of that kind are then offered.
  const found = findPlans(hearing, which)
  const [plan, ...others] = found
  if (plan && !others.length) return act(plan)
  const [kind] = KIND.exec(which) ?? []
  // 减肥的目标 may be called 瘦十斤.
  const among = plan || !kind ? found : findPlans(hearing, kind)
  const choices = among.map((each) => sentence(`${each.name}这个${each.kind}`))
  // Up to two choices are shown, each a whole sentence with name and kind put in, such as
  // 把跑步这个习惯删掉, so that it can be understood by itself.
  if (choices.length)
    return asks(plan ? '是哪一个？' : '没有找到叫这个名字的，是它吗？', [...choices.slice(0, 2), '不用了'])
  // With no plan of that kind to offer, a sentence that opens like a command, with 把 or 删, is told
  // that nothing was changed; others get undefined.
  return kind && /^(?:[把将删这那]|我的)/.test(hearing.text) ? says(`现在还没有${kind}，也就没有动什么。`) : undefined
}

const TO = '(?:改|换|延长|延期|延|推迟|推|放|移|调整|调|定|设|截止|截至)(?:成|到|至|为|回)'
const CHANGE = new RegExp(
  `^${POLITE}(?:把|将)?(.{0,40}?)(?:就|应该|还是|我想|我要|给我|要|都|也|再)*(${TO}|改名(?:叫|成|为)?|(?:改|名字|(?<=习惯|目标|应该|[这那]个)(?:就|要)?)(?:叫|为)(?:做|作)?|(?:延长|推迟|延期|延后|宽限)(?=[\\d一两二三四五六七八九十半]))([^]{1,60}?)(?:吧|就行|就好|好了)?[。!！~]*$`,
)
const PACE = /(?:每|一)(?:周|星期|个?礼拜)(?:打卡|[练跑做])?\s*([\d一两二三四五六七])\s*[次天回]|每天|天天|隔一?天/

const COUNT = '[\\d一二两三四五六七八九十百千万]+'
const AMOUNT = new RegExp(`^${COUNT}([一-龥]?)$`)

function change(hearing: Hearing, [said = '', which = '', how = '', to = '']: readonly string[]): Reply | undefined {
  // 他递给我一颗，我推回去了
  if (/[?？]|[吗呢了]$|提醒|[叫喊催]我/.test(said) || /^[去来]了/.test(to)) return undefined
  return withPlan(
    hearing,
    // 目标名字太土了，改成…
    /[，,]/.test(which) ? (KIND.exec(which)?.[0] ?? '') : which,
    (name) => `把${name}${how}${to}`.replace(QUOTES, ''),
    ({ kind, id, name: old, end }) => {
      // One sentence may change several things, so each clause is read for a pace, an end and a
      // name. A later pace or end replaces an earlier one, while the first usable name stays.
      let [weeklyTarget, targetDate, name]: [number?, string?, string?] = []
      for (const part of to.split(/[，,。；;]+/)) {
        const [pace, times] = PACE.exec(part) ?? []
        const ends = kind === '目标' ? readEnd(hearing, part) : { title: part }
        const rest = (pace ? part.replace(pace, '') : ends.title)
          .replace(QUOTES, '')
          .replace(/^(?:名字|标题|期限|时间)?(?:就|应该|也)*(?:改?叫|改成|改为|改到|截止到?|到)?/, '')
          .replace(EDGES, '')
          .replace(/吧$/, '')
        // 每周五次 gives 5, 每天 gives 7 and 隔天 gives 3 times a week.
        if (pace) weeklyTarget = times ? readNumber(times) : pace.startsWith('隔') ? 3 : 7
        // For 延长一个月 said on 05-10 this is 06-10 at first. The 31 days between are then added to
        // the standing end below, so 08-31 moves to 10-01.
        if (ends.targetDate) targetDate = ends.targetDate
        if (isName(rest) && !/^.?了$|^(?:打卡|为止|之?前|再|[写练跑做读背看去]一?[次个]?)$/.test(rest)) name ??= rest
      }
      // 延长一个月 counts from the end that stood.
      if (targetDate && end && /[长迟期后限]$/.test(how))
        targetDate = dayAfter(end.slice(0, 10), daysBetween(hearing.today, targetDate))
      // 把 12 本改成 20 本 changes a part of the name.
      if (name && old !== which && /^[\w一二两三四五六七八九十]/.test(which) && old.includes(which))
        name = old.replace(which, name)
      // 把目标改成三十本 leaves what is counted.
      const [counted, unit] = AMOUNT.exec(name ?? '') ?? []
      // With 三十本, 读12本书 turns into 读三十本书. A goal whose name holds no such count keeps its name, so
      // that the bare amount does not become its title.
      if (counted && (kind === '目标' || new RegExp(`${COUNT}${unit}`).test(old)))
        name = old.replace(new RegExp(`${COUNT}${unit}`), counted)
      if (kind === '目标') return name || targetDate ? does(changeGoal, { id, title: name, targetDate }) : undefined
      // 把冥想改到九点 is about its reminder.
      const { time: reminderTime, rest = '' } = name
        ? readWhen(`${/睡|晚/.test(old) ? '晚上' : ''}${name}`, hearing.clock)
        : {}
      // If nothing nameable is left once the time is read, the words were an hour and not a name.
      // For a habit called 早睡 the 晚上 put in front makes 十点 an evening hour.
      if (name && !isName(rest)) name = undefined
      return name || weeklyTarget || reminderTime
        ? does(changeHabitTool, { id, name, weeklyTarget, ...(!name && { reminderTime }) })
        : undefined
    },
  )
}

/** 晨跑那个不要了 */
const NO_MORE = new RegExp(
  `^${POLITE}(?:把|将)?(.{1,30}?)(?:我|也|就|先|都)*不(?:要|做|练|坚持|打卡)了(?:吧|啦)?(?:[，,][^，,]{0,8})?[。!！~]*$`,
)

/** 把跑步那个打卡停了吧，脚崴了 */
const STOPPED = new RegExp(
  `^${POLITE}(?:把|将)?([^，,。！!]{1,12}?)(?:[这那]个|的)*(?:打卡(?:先|给我|暂时|就|也)*停(?:[了掉]|一[下停]|一?阵)|(?:先|暂时|就|也)*不打卡?了)[^，,。]{0,4}(?:$|[，,。！!])`,
)
function stopHabit(hearing: Hearing, [, which = '']: readonly string[]): Reply | undefined {
  if (/今[天晚儿日]/.test(which)) return says('好，今天先空着，明天接着来。')
  const stopped = withPlan(
    hearing,
    which,
    (name) => `把${name}删掉`,
    ({ kind, id }) =>
      kind === '习惯'
        ? { ...does(deleteHabit, { id }), said: '\n\n只是歇一阵的话不用删，先不打卡就是了。' }
        : undefined,
  )
  return stopped ?? says('现在还没有这个打卡，也就没有动什么。')
}

function remove(hearing: Hearing): Reply | undefined {
  const { text } = hearing
  if (/[?？]|吗|取消了|被|提醒|待办/.test(text)) return undefined
  // The first form that matches decides. An empty capture still counts, and findPlans then looks
  // to what was last spoken of.
  const which = [...DELETIONS, NO_MORE].map((form) => form.exec(text)?.[1]).find((words) => words !== undefined)
  if (which === undefined) return undefined
  return withPlan(
    hearing,
    which,
    (name) => `把${name}删掉`,
    ({ kind, id }) => (kind === '目标' ? does(deleteGoal, { id }) : does(deleteHabit, { id })),
  )
}

/**
 * 不打卡了 fits both of the first two patterns, so their order matters to a caller that takes the
 * first answer. The second hears loosely, and remove gives undefined where the words turn out to
 * mean something else.
 */
export const planChangeWishes: readonly Wish[] = [
  { heard: STOPPED, lead: stopHabit },
  { heard: /删|去掉|移除|取消|不.{1,2}了/, lead: remove },
  { heard: CHANGE, lead: change },
  {
    heard: new RegExp(`^${POLITE}(?:改|换)一?[下个](?:我的?)?(?:习惯|目标)(?:的?名[字称])?[吧。!！]*$`),
    lead: () => says('好，哪个改成什么？说一句“把跑步改成游泳”这样的就行。'),
  },
]
