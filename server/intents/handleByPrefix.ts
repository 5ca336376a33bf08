/** Recognises messages by their first words: prefixes such as 待办：…, and the example prompts that the app offers. */
import { addToDiary, reviewDiaries } from '../tools/diaryTools.ts'
import { proposeDriveOrder } from '../tools/driveTools.ts'
import { tellGoals } from '../tools/goalTools.ts'
import { createHabitTool, tellMissedDays } from '../tools/habitTools.ts'
import { remember, reviewMemories } from '../tools/memoryTools.ts'
import { tellSpending } from '../tools/moneyTools.ts'
import { tellSchedules } from '../tools/scheduleTools.ts'
import { searchRecords } from '../tools/searchTools.ts'
import { createUserSkill } from '../tools/skillTools.ts'
import { tellChange, tellStars } from '../tools/starTools.ts'
import { sortOverdue } from '../tools/todoChanges.ts'
import { reviewProject, reviewTask } from '../tools/workTools.ts'
import { dayAfter } from '../userClock.ts'
import { handleGoal } from './handlers/goalsAndHabits.ts'
import { handleBill } from './handlers/money.ts'
import { handleDiary, handleNote } from './handlers/notesAndSearch.ts'
import { handleRecurringReminder, handleTodo } from './handlers/todosAndReminders.ts'
import type { MessageContext } from './MessageContext.ts'
import { DETAILS_SEPARATOR, questionReply, textReply, toolReply, type DetailQuestion, type Reply } from './Reply.ts'

/**
 * `handle` may return undefined; the message is then left to the functions that `handleRequest`
 * tries next. Without `missing`, `handle` also runs with an empty `told` and has to cope with it,
 * as the entry for `reviewProject` does by leaving out `name`.
 */
type Prefix = readonly [
  words: RegExp,
  /** `told` is the text after the prefix. */
  handle: (context: MessageContext, told: string) => Reply | undefined,
  /** The question that is asked if no text follows the prefix. */
  missing?: DetailQuestion,
]

/**
 * Tried from top to bottom, and the first match decides, so a narrow pattern has to stand above a
 * wider one that would match the same message. In the example prompts, `[^。]*。` or `[^：]*：` also
 * takes in the sentence after the opening words, so that `told` starts behind it. A pattern whose
 * handler uses `told` needs the `^`, because `told` is cut off by the length of the match, counted
 * from the start of the message.
 */
const PREFIXES: readonly Prefix[] = [
  // Emergency numbers come first: they would otherwise be taken for an expense.
  [
    /^(?:[快请帮给替我]|赶紧|马上)*[打叫拨]个?\s*1(?:10|19|20)(?![\d.元块])/,
    () => textReply('电话我打不了。请马上自己拨，或者喊身边的人帮忙。'),
  ],
  [/^(?:写?个?随记|记一下|记个想法)[：:]/, handleNote],
  [/^(?:写?日记)[：:]/, handleDiary],
  [/^(?:待办|提醒我?)[：:]/, handleTodo],
  [/^todo[：:]/i, (context, todo) => handleTodo({ ...context, text: `待办：${todo}` })],
  [/^(?:记账|记一笔)[：:]/, handleBill],

  [
    /(?:照片|相片|图片)[放加贴][^，,。]*日记/,
    () => textReply('照片我放不进去。在[日记](/notes?seg=diary)里点「添加图片」就好。'),
  ],

  // The user has started a chat about a record. It exists already, so nothing is created.
  [/^分享了一(?:个目标|篇日记|笔记账)：/, () => textReply('看到了，谢谢你给我看。想说说它吗？')],
  [/^请帮我回看最近一周的日记/, ({ today }) => toolReply(reviewDiaries, { from: dayAfter(today, -6), to: today })],
  [/^我想写今天的日记。[^。]*。/, (_, content) => toolReply(addToDiary, { content }), '今天最想记住的是哪一幕？'],
  [/^根据这篇日记，明天可以做/, () => textReply('明天做什么，你来定。跟我说「明天去公园走走」，我就放进待办。')],
  [
    /^请帮我找一份网盘文件。[^：]*：/,
    (_, words) => toolReply(searchRecords, { kinds: ['attachment', 'photo', 'video', 'webpage'], words }),
    '找哪一份？文件名，或者里面的一个词就行。',
  ],
  [/^请查看我最近上传到网盘的文件/, () => toolReply(proposeDriveOrder, {})],
  [
    /^帮我记一笔支出，请先确认分类。/,
    // The message is a form with the amount in the first line and the date in the last one. `handleBill` gets it as a
    // sentence: 今天记账：午饭 26
    (context, form) => {
      // The dot stops at a line break, so 日期：今天 gives that one line and its value 今天. Without a
      // date both are empty, nothing is removed below, and the sentence starts with 记账.
      const [dateLine = '', date = ''] = /日期：(.*)/.exec(form) ?? []
      // From the lines 金额：26, 用途：午饭 and 日期：今天 this leaves 26, 午饭 and an empty line. Reversed, the
      // purpose comes before the amount, and the empty line only adds a space after the colon.
      const bill = form
        .replace(dateLine, '')
        .replace(/金额：|用途：/g, '')
        .split('\n')
        .reverse()
      return handleBill({ ...context, text: `${date}记账：${bill.join(' ')}` })
    },
  ],
  [/^请帮我按类别汇总本月记账/, () => toolReply(tellSpending, {})],
  [/^我想让你长期记住一件事。[^：]*：/, (_, content) => toolReply(remember, { content }), '要我记住什么？'],
  [/^请帮我回顾一下现在的长期记忆/, () => toolReply(reviewMemories, {})],
  [/^请帮我验收最近完成的任务/, () => toolReply(reviewTask, {})],
  [/^我想继续推进一个工作区项目。[^：]*：/, (_, name) => toolReply(reviewProject, name ? { name } : {})],
  [
    /^我想每周收到一次回顾提醒。[^。]*。/,
    (context, when) => handleRecurringReminder({ ...context, text: `每${when.replace(/^每/, '')}提醒我回顾这一周` }),
    '每周星期几、几点？',
  ],
  [/^请帮我回顾最近的定时任务执行记录/, () => toolReply(tellSchedules, {})],
  [
    /^请把我下面想到的事拆成具体待办[^：]*：/,
    (context, todos) => handleTodo({ ...context, text: `待办：${todos}` }),
    '提醒你什么？',
  ],
  [/^请看看我的逾期待办/, () => toolReply(sortOverdue, {})],
  [
    /^我想把一个愿望变成可衡量的目标。[^。]*。/,
    (context, text) => handleGoal({ ...context, text }),
    '想做到什么，希望多久做到？',
  ],
  [/^请和我复盘一个进行中的目标/, () => toolReply(tellGoals, {})],
  [/^我想养成一个小习惯。[^。]*。习惯是：/, (_, name) => toolReply(createHabitTool, { name }), '想养成什么习惯？'],
  [/^请结合我最近一周的打卡记录/, () => toolReply(tellMissedDays, {})],
  [/^请帮我看看最近哪片星域最活跃/, () => toolReply(tellStars, { topic: 'active_domain' })],
  [/^我想理解星图里两个星域之间的联系/, () => toolReply(tellStars, { topic: 'closest_stars' })],
  [/^请按时间回看我最近一个月的轨迹/, () => toolReply(tellStars, { topic: 'milestones' })],
  [/^请帮我沿着轨迹回顾一件事[^：]*：/, (_, about) => toolReply(tellChange, { about }), '想回看哪件事？'],
  [/^请解释我最近一份星图洞察|^请从我最近的星图洞察里选/, () => toolReply(tellStars, { topic: 'latest_insight' })],
  [/^(?:帮我)?加一页/, () => textReply('这一句在[工作台](/custom)里说，做好了会先给你预览。')],
  [
    /^我想连接一个常用服务|^我有一个连接没成功/,
    () => textReply('能连的都在[应用连接](/app-connections)里：选一个，照着提示填好。没连上的点开，先看它写的错误。'),
  ],
  [
    /^我想交给你一项调研任务/,
    () => textReply('外面的资料我查不到。要从你自己的日记和随记里整理，就[新建一个云任务](/tasks/new)。'),
  ],
  [
    /^请(?:帮我把下面的需求写成工作区任务说明|按我接下来提供的内容整理一份照护交接|根据我接下来提供的观察)|^帮我把网盘里的素材/,
    () => textReply('替你写我还不会。先把要点记进[随记](/notes?seg=timeline)，用的时候翻出来就能看。'),
  ],
  [
    /^(?:(?:帮我)?创建一个技能|把(?:刚才)?这套流程存成我的技能).*/,
    (_, told) => {
      // The pattern ends with `.*`, so the rest of the first line belongs to the prefix, and
      // `told` has only the lines after it.
      const [flow = '', whenToUse] = told.split(DETAILS_SEPARATOR)
      // Undefined without a separator, and empty if nothing follows it. In both cases the user is
      // asked and no skill is created.
      return whenToUse
        ? toolReply(createUserSkill, { flow, whenToUse })
        : questionReply('明白了。什么时候该用它？说一两个场景或关键词就行。')
    },
    '好，我们一起整理。这个流程是做什么的？按顺序说说你平时怎么做。',
  ],
]

/**
 * Runs before the classifier is asked, so a matching prefix takes precedence over the recognised
 * intent.
 */
export function handleByPrefix(context: MessageContext): Reply | undefined {
  for (const [words, handle, missing] of PREFIXES) {
    // No pattern has the `g` flag, so these shared expressions keep no position from one message
    // to the next.
    const [found] = words.exec(context.text) ?? []
    if (!found) continue
    // Spaces and commas alone count as no text, so the question in `missing` is asked then, too.
    const told = context.text
      .slice(found.length)
      .replace(/^[，,\s]+/, '')
      .trim()
    // Returns even if `handle` gives undefined: later prefixes aren't tried. The context still has
    // the whole message, including the prefix.
    return missing && !told ? questionReply(missing) : handle(context, told)
  }
  return undefined
}
