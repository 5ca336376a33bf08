/** 定个目标：三个月读完 12 本书 · 我的目标怎么样了 */
import { gistOf } from '../gist/gistOf.ts'
import { listGoals, type Goal } from '../resources/goals.ts'
import { quoted } from '../steward/wording.ts'
import { isName } from '../tools/fields.ts'
import { activeGoals, addKeyResults, createGoalTool, tellGoals } from '../tools/goalTools.ts'
import { newHabit } from './habitWishes.ts'
import { likeliest, piecesOf } from './likeliest.ts'
import { EDGES, POLITE, QUOTES, wishBefore } from './phrases.ts'
import { readEnd } from './readEnd.ts'
import { tellSaved } from './savings.ts'
import { splitTasks } from './splitTasks.ts'
import { asks, does, says, type Hearing, type Reply, type Wish } from './Wish.ts'

/**
 * Turns talk of goals into replies: making one, telling how it stands, offering a goal or a habit
 * to someone who wants to quit something, and taking down key results. Entries in goalWishes match
 * either on the words themselves (`heard`) or on the question that came just before (`after`), so
 * WHAT, RESULTS and WHICH serve both as text told and as the link to the next turn. A lead hands
 * the captured words to newGoal or review, or returns undefined when the words turn out not to be
 * about a goal. Goals are read afresh from the world on each call.
 */
const WHAT = '想做到什么，希望多久做到？'
const RESULTS = '怎样算做到了？说两三条，我记成关键结果。'
const WHICH = '想复盘哪个目标？'

/** 定个目标：… · 我的目标是… · 把…定为目标 */
const NEW_GOAL: readonly RegExp[] = [
  new RegExp(
    `^${POLITE}(?:[给为]自己)?(?:定|设|设定|立|制定|建|新建|创建|加|添加|新增)(?:下|立|一下)?(?:[一两二三几]?个)?(?:新的?|小)?目标(?:吧|呗)?(?:是|叫)?[：:，,。\\s]*([^]*)$`,
  ),
  /^我有[一个]*(?:小|新)?目标[，,：:]?(?:就是|是|想)?([^]+)$/,
  /^(?:我的?)?(?:新|小|今年的?|年度|[^，,。：:]{2,4}(?=目标[：:]))?目标(?:是|[：:])(?!什么|啥|哪|谁|多少)[：:\s]*([^]+)$/,
  new RegExp(`^${POLITE}把([^]+?)(?:定|设|立|加)(?:为|成|到|进)?(?:一个|我的)*目标(?:里|中)?[吧。!！~]*$`),
]
/** …，帮我定一个目标吧 */
const GOAL_LAST = new RegExp(
  `^${POLITE}(?:把[这它]个?)?(?:[给为]自己)?(?:当|定|设|设定|立|制定|建|加|做|记|列|写|放)(?:下|成|为|立|进|到|一下)?[一个这]*(?:小|新)?目标(?:吧|呗|嘛|里)?[，,]?(?:[盯看]着点?|监督我?)?[。!！~]*$`,
)
/**
 * Questions, goals already reached and goals of other people mention 目标 too, but must not create
 * one. The last entry that hears the bare word tests this before it tries any form.
 */
const NO_GOAL = /[?？]|[吗呢]$|完成了|实现了|达成了|别人|他的|她的/

/** 今年的目标是… */
const ofYear = (hearing: Hearing) =>
  readEnd(hearing, /[今明]年|年度/.exec(hearing.text)?.[0].replace('年度', '今年') ?? '').targetDate

/**
 * readEnd parts the title from the end date. The whole sentence is searched for a year word only
 * if these words hold no end of their own; 年度 then counts as 今年. The title is next freed of its
 * lead-in: 想学会游泳，坚持 becomes 学会游泳. RESULTS goes along with the new goal, so that the next message
 * can be taken as its key results.
 */
export function newGoal(hearing: Hearing, words: string): Reply | undefined {
  const { title: told, targetDate = ofYear(hearing) } = readEnd(hearing, words)
  const title = told
    .replace(QUOTES, '')
    .replace(EDGES, '')
    .replace(/^(?:我?(?:要|想要?|希望|打算|准备|计划)|要|能)(?=.{2})|[，,]坚持$/g, '')
    // 去云南，五月去，要攒6000
    .replace(/[，,]去(?=[，,]|$)|(?<=[，,])要/g, '')
    .replace(EDGES, '')
  // Undefined lets the caller choose: the broad 目标 entry asks WHAT when one of its forms had
  // matched.
  if (!isName(title) || title.length > 100) return undefined
  return { ...does(createGoalTool, { title, targetDate }), said: RESULTS }
}

/**
 * Matches both ways round, as people may say less than the title or more. For a goal titled 读书,
 * the words 我的读书 become 我读书, which contain it.
 */
const goalNamed = (goals: Goal[], words: string) =>
  goals.filter(({ title }) => {
    // Fewer than two letters match nothing. Without this, empty words would be found in every
    // title.
    const wanted = words.replace(/[的\s]/g, '')
    return wanted.length > 1 && (title.includes(wanted) || wanted.includes(title))
  })
const ownGoals = ({ world, userId }: Hearing) => activeGoals(listGoals(world, userId))

/** One goal is told in full, with its next step to be planned. */
function review(hearing: Hearing, words: string): Reply {
  // Words that name no goal are not an error: all active goals are then candidates. One is told at
  // once, several lead to WHICH, and the answer to that comes back here as new words.
  const goals = ownGoals(hearing)
  const named = goalNamed(goals, words.replace(EDGES, ''))
  const [goal, ...others] = named.length ? named : goals
  if (!goal) return does(tellGoals, {})
  if (others.length)
    return asks(
      WHICH,
      [goal, ...others].slice(0, 3).map(({ title }) => title.slice(0, 30)),
    )
  // The first key result not yet completed is the next step. If there is none, either all are done
  // and nothing more is said, or none were ever given and RESULTS asks for them.
  const next = goal.keyResults.find(({ completed }) => !completed)
  const choice = next && `待办：${next.text}`
  if (!choice) return { ...does(tellGoals, { id: goal.id }), said: goal.keyResults.length ? '' : RESULTS }
  // The limit counts the three characters of 待办： too, so a step of up to 27 characters is offered
  // and a longer one is left out.
  const isShort = choice.length <= 30
  return {
    ...does(tellGoals, { id: goal.id }),
    ...(isShort && { question: '把下一步放进今天吗？', choices: [choice, '不用了'] }),
  }
}

/** 帮我搞个复习计划 */
const WHOLE_PLAN =
  /(?:搞|做|列|排|定|写|制定|弄|出|来|给我)(?:一?[个份套下])?(?:详细的?)?([^，,。的]{2,6}?)的?(?:计划|plan)(?!.*(?:怎么样|完成))/i

/** What one wants to be rid of, and what is then done no more. */
export const VICES: readonly [RegExp, string][] = [
  [/烟/, '抽'],
  [/槟榔/, '嚼'],
  [/盲盒|彩票/, '买'],
  [/酒|奶茶|可乐|咖啡|饮料/, '喝'],
  [/糖|甜食|零食|夜宵|宵夜|外卖|辣/, '吃'],
  [/游戏|麻将|扑克|(?<=[打玩])牌/, '打'],
  [/手机|短视频|抖音/, '刷'],
  [/熬夜/, ''],
]
/** 医生让老头子戒烟，我陪着戒零食: one's own comes before those of others. */
export function viceIn(clauses: readonly string[]): (typeof VICES)[number] | undefined {
  // Clauses count as one's own if 我 stands shortly before 戒, 不 or 少, or if they open with words
  // such as 以后 and then hold 不 or 少.
  const own = clauses.filter((clause) => /我[^，,]{0,6}(?:戒|不|少)|^(?:从今|以后|往后)[^，,]*[不少]/.test(clause))
  const find = (words: string) => VICES.find(([name]) => name.test(words))
  // With several vices in the same words, the order of VICES decides, not the order of speech:
  // 我戒酒戒烟 gives 烟. No pattern matches an empty string, so without clauses of one's own the search
  // goes on to all of them.
  return find(own.join('，')) ?? find(clauses.join('，'))
}
/** 我要戒烟 · 我想把烟戒了，你帮我整个计划呗 · 我不想再熬夜了 */
const QUIT =
  /^(?!.*(?:[他她]|[爸妈公婆哥姐弟妹]|同事|朋友|医生|大夫|戒[了掉]+[\d一两三半]|已经|[?？]))(?=.*(?:(?:想|要|打算|准备|决定|必须|得)[^，,]{0,8}戒|^把?[^，,我]{1,3}戒了(?:$|[，,])|不(?:想|能)再|别(?:再)?让我再))/

/** 相机还差多少 asks for 相机. */
const ASKING =
  /还?[差缺](?:了)?|现在|已经|多少|几[本章篇斤台单门道首套页节]|哪[儿里了步]?|怎么样|咋样|什么|(?<=.)[攒存到]|目标/g

export const goalWishes: readonly Wish[] = [
  {
    heard: QUIT,
    lead(hearing) {
      const { text } = hearing
      // QUIT also hears of things that VICES doesn't list. The empty default then leaves `thing`
      // undefined and the wish is passed over.
      const [vice, verb = ''] = VICES.find(([name]) => name.test(text)) ?? []
      // The word as spoken, not the whole pattern: 我要戒奶茶 gives 奶茶 with the verb 喝, hence 不喝奶茶. For
      // 熬夜 the verb is empty, hence 不熬夜.
      const thing = vice?.exec(text)?.[0]
      if (!thing) return undefined
      // 烟准备戒了，每天晚上问我抽没抽
      if (
        /每[天日晚]|从?今[天日](?:开始|起)|第一天|记着|盯|监督|问[我俺]|数着|数天|记天|几天|[一每]天|一周|打个?卡|看着/.test(
          text,
        )
      )
        return newHabit(hearing, `不${verb}${thing}`)
      // Each choice but the last is a full sentence that can be heard as a wish of its own. The
      // goal takes its end from the text if there is one: 我想在过年前戒烟 offers 定个目标：过年前戒烟. The default
      // 定个目标：三个月戒烟 has none of the words QUIT looks for, so it doesn't lead back to this question.
      return {
        said: '这个决心不容易下，我陪你。不用一口气想到头，先过好今天这一天。',
        question: '每天打卡，还是定个目标？',
        choices: [
          `养成每天不${verb}${thing}的习惯`,
          `定个目标：${/(?!.{0,3}睡前)[^，,。想在]{2,4}前/.exec(text)?.[0] ?? '三个月'}戒${thing}`,
          '不用了',
        ],
      }
    },
  },
  {
    heard: WHOLE_PLAN,
    // Day words are looked for in the subject alone, but 了 and the question mark at the end of the
    // whole sentence, hence the joined string. 帮我搞个复习计划 gives 复习 and passes; a plan for 今天 does
    // not.
    lead: ({ text }, [, about = '']) =>
      /今天|明天|本?周|了$|[?？]$/.test(about + text.slice(-1))
        ? undefined
        : says('整份计划我还排不出来。不过可以每天按时提醒你，再定个目标看着进度。', [
            `每天晚上八点提醒我${about}`,
            `定个目标：${about}`,
          ]),
  },
  { heard: /把一个愿望变成可衡量的目标/, lead: () => says(WHAT) },
  { after: WHAT, lead: (hearing) => newGoal(hearing, hearing.text) },
  {
    heard: /复盘一个进行中的目标[^]*?目标是[：:]([^]*)$/,
    lead: (hearing, [, words = '']) => review(hearing, words),
  },
  { after: WHICH, lead: (hearing) => review(hearing, hearing.text) },
  {
    heard:
      /目标.{0,6}(?:是什么|有(?:哪些|什么|啥)|是啥|是哪|怎么样|进展|完成了[吗没]|进度|如何|到哪|完成得|还有多久|还剩|完成多少)|(?:有(?:哪些|什么|几个)|看看|查看|列出|说说)(?:一?下)?(?:我的?|现在的?)*目标|目标(?:都|全)?(?:给我|拿来)看|^(?:我的)?目标[?？]?$|^现在?(?:的)?(?:进度|进展)|^(?:进度|进展)(?:怎么样|咋样|如何)|离.{0,12}目标/,
    lead: (hearing) => {
      // What stands before 目标 may name the goal. An id is passed on only if exactly one goal fits,
      // otherwise the goals are told without one.
      const [goal, ...others] = goalNamed(ownGoals(hearing), hearing.text.replace(/(?:的)?目标.*$/, ''))
      const [only, ...more] = ownGoals(hearing)
      // Only 差 asks for an amount. The sole active goal is then meant even if unnamed, and if
      // tellSaved has nothing to say, the goals are told as usual.
      const saved = /差/.test(hearing.text) && (goal ?? (more.length ? undefined : only))
      const said = saved && tellSaved(saved)
      if (said) return says(said)
      return does(tellGoals, { id: goal && !others.length ? goal.id : undefined })
    },
  },
  {
    // 教育金存多少了
    heard: /(?:多少|几[本章篇斤台单门道首套页节]|哪[儿里了步]?|怎么样|咋样|什么)[^，,]{0,3}[?？]?$/,
    lead({ world, userId, text }) {
      const goals = activeGoals(listGoals(world, userId))
      // Without the asking words, what is left should be the subject: 教育金存多少了 becomes 教育金了, which
      // likeliest then compares with the titles.
      const asked = text.replace(ASKING, '')
      // 还差多少没还
      const only = goals.length === 1 && /差/.test(text) && !piecesOf(asked).length ? goals[0] : undefined
      // Questions about spending, passwords, where a thing was put, or a price without 存 or 攒
      // before it are no questions about a goal, even if a title resembles them.
      const goal = /花(?!店)|密码|放在?哪|(?<![存攒].*)多少钱/.test(text)
        ? undefined
        : (likeliest(goals, ({ title }) => title, asked)?.one ?? only)
      const saved = goal && /[存攒差缺]/.test(text) ? tellSaved(goal) : undefined
      return goal && (saved ? says(saved) : does(tellGoals, { id: goal.id }))
    },
  },
  {
    heard: /目标|flag|(?:愿望|心愿)(?:就?是|[：:])/i,
    lead({ text, ...others }) {
      // NEW_GOAL and GOAL_LAST know only 目标, so flag, 愿望 and 心愿 are first turned into it.
      const hearing = { ...others, text: text.replace(/flag|愿望|心愿/i, '目标') }
      if (NO_GOAL.test(hearing.text)) return undefined
      // Compared with undefined because an empty capture counts as found: 定个目标 alone captures
      // nothing, and WHAT is then asked.
      const words = NEW_GOAL.map((form) => form.exec(hearing.text)?.[1]).find((found) => found !== undefined)
      if (words !== undefined) return newGoal(hearing, words) ?? says(WHAT)
      const before = wishBefore(hearing.text, GOAL_LAST)
      return before ? newGoal(hearing, before) : undefined
    },
  },
  {
    after: RESULTS,
    lead(hearing) {
      const { text, world, userId, question } = hearing
      // The goal is recognised by its quoted title in the question just put, as the answer itself
      // doesn't name it.
      const spokenOf = listGoals(world, userId).find(({ title }) => question.includes(quoted(title)))
      const list = text.replace(/^(?:给?目标里?)?再?加(?:上|进去?)?[一两几]?[条个][，,：:\s]*/, '')
      // Any lead-in such as 加两条： is gone by now, so that it doesn't become part of the first
      // result.
      const texts = splitTasks(list, (part) => part, true).map((part) => part.replace(EDGES, ''))
      // Thanks and other wishes are no results.
      const [first, second] = gistOf(text)
      const isHabit = first?.name === 'habit' && first.share > 0.5
      // One of the two strongest gists must be goal or habit with a share above 0.15, while a
      // leading habit above 0.5 rules it out. Habit 0.4 with goal 0.2 passes; habit 0.6 with goal
      // 0.3 doesn't.
      const isResult =
        !isHabit && [first, second].some((gist) => gist && gist.share > 0.15 && /goal|habit/.test(gist.name))
      if (
        !spokenOf ||
        /^(?:今天|昨天|刚|又|这次|这个?[月周])/.test(text) ||
        !isResult ||
        text.length > 300 ||
        /[?？]|[吗呢吧]$|[帮给]我|打个?卡|监督|习惯|目标|提醒|坚持|看着|盯/.test(text)
      )
        return undefined
      return does(addKeyResults, { id: spokenOf.id, texts: texts.slice(0, 10) })
    },
  },
]
