/** Handles messages about existing records: something is done, moved, renamed or cancelled. */
import { quoted } from '../../assistant/wording.ts'
import { todosOf } from '../../resources/todos.ts'
import { changeSchedule, repeatedOf } from '../../tools/scheduleTools.ts'
import { completeTodo } from '../../tools/todoTools.ts'
import type { MessageContext } from '../MessageContext.ts'
import { CANCELS, NOT_THIS_TIME, parseChange } from '../parsing/parseChange.ts'
import { parseDateTime } from '../parsing/parseDateTime.ts'
import { splitClauses } from '../parsing/splitClauses.ts'
import { questionReply, textReply, toolReply, type Reply } from '../Reply.ts'
import { explainChange } from './elsewhere.ts'
import { existingBills, existingPlans, type ExistingRecord } from './existingRecords.ts'
import { findByName, keywordsOf } from './findByName.ts'
import { handleSearch } from './notesAndSearch.ts'
import { ASKS_FOR_REMINDER, remindAhead } from './todosAndReminders.ts'
import { atMentionedTime, withMentionedRecord } from './withMentionedRecord.ts'

/**
 * Matches a clause which says that something isn't done (药没吃), or only partly (写了一半 · 快写完了 · 在修了 · 写不完了).
 * Doesn't match 药吃了没, 没事, 快递寄了，还没到, 快递取完了, 很快就写完了 or 现在吃了.
 */
const IS_LEFT =
  /没(?!事|问题|忘|到|有?[?？]|有?$)|[一大]半|还[剩差]|差不多|快(?!递|就).{1,2}[完好]了|不[完好到]|(?<!现)在.了/
const leftIn = (text: string): string =>
  splitClauses(text)
    .filter((clause) => IS_LEFT.test(clause))
    .join('，')

/**
 * Whether the unfinished thing in `left` is the record itself. For 写论文 this is true of 还没写完, but not of
 * 地还没拖.
 */
function isAbout(name: string, left: string): boolean {
  return left !== '' && [...keywordsOf(left.replace(/还[剩差].*/, ''))].every((piece) => name.includes(piece))
}

/** Matches habits of avoiding something: 没抽烟 means that 戒烟 is done. */
const ABSTAINS = /戒|不|少|早睡/
/** Matches what is said of a habit of avoiding something if it wasn't kept: 早睡没做到 */
const FAILED = /没有?(?:做到|坚持|早睡|戒)/
/** After 给孩子洗澡, 今天不洗了 gives it up. But 不漏了 may mean that 修水龙头 is done, and 不抽了 is good for 戒烟. */
const isGivenUp = ({ name }: ExistingRecord, text: string): boolean =>
  !ABSTAINS.test(name) && `${name}做干练`.includes(/不(.)[^，,。]{0,7}了/.exec(text)?.[1] ?? '\n')
const leaveOpen = () => textReply('好，先留着，不打勾。')

/** Matches a question: 煤气关了吗 */
const ASKS_WHETHER = /(?:[吗么]|了没有?|[?？])[?？。]*$|是不是/

/** Matches 快递也取了, but not 周报还在写. */
const IS_FINISHED = /了[。！!]*$/

export function handleDone(said: MessageContext): Reply | undefined {
  const clauses = splitClauses(said.text)
  const known = existingPlans(said).filter((each) => each.finish)
  // Besides a question, the message may also report something done: 房租交了，水费交了吗
  const told = clauses.filter((clause) => !ASKS_WHETHER.test(clause)).join('，')
  if (ASKS_WHETHER.test(said.text) && !findByName(known, told)) return handleSearch(said)
  const left = leftIn(said.text)
  const text = clauses.filter((clause) => !IS_LEFT.test(clause)).join('，')
  if (!text) {
    const meant = findByName(known, left, false)
    if (meant && ABSTAINS.test(meant.name) && !FAILED.test(left)) return meant.finish!()
    return meant ? leaveOpen() : textReply('嗯，知道了。')
  }
  const context = { ...said, text }
  // The message may name several records: 土豆、西红柿都买好了 · 菜买了，快递也取了. A name within a longer one doesn't
  // count: 去药店买药 doesn't mean 买药, too.
  const finished = splitClauses(text).map((clause) => IS_FINISHED.test(clause) && findByName(known, clause))
  const named = known.filter((each) => finished.includes(each) || (each.name.length > 1 && text.includes(each.name)))
  const all = named.filter((each) => !named.some((other) => other !== each && other.name.includes(each.name)))
  if (all.length > 1)
    return { toolCalls: all.flatMap((each) => (keepOtherItems(each, text) ?? each.finish!()).toolCalls!) }
  return withMentionedRecord(
    // 九点的完成了 names only the time.
    parseDateTime(text, said.clock).time ? atMentionedTime(known, context) : known,
    context,
    (meant) =>
      isGivenUp(meant, text)
        ? changeKnown(context, meant)
        : (keepOtherItems(meant, text) ?? (isAbout(meant.name, left) ? leaveOpen() : meant.finish!())),
  )
}

const WORDS = new Intl.Segmenter('zh', { granularity: 'word' })

/**
 * If only some items of a todo are done or cancelled, the others are kept: after 牛奶买了, 买牛奶和鸡蛋 becomes 买鸡蛋.
 */
function keepOtherItems({ name, keepOnly }: ExistingRecord, text: string): Reply | undefined {
  const items = name.split(/、|(?<=\p{Script=Han})和(?=\p{Script=Han})/u)
  const [first] = WORDS.segment(items[0]!)
  // The verb before the first item belongs to all items.
  const verb = first && first.segment !== items[0] ? first.segment : ''
  const isNamed = (item: string) => {
    const pieces = [...keywordsOf(item)]
    const told = pieces.filter((piece) => text.includes(piece)).length
    return told > 0 && told >= pieces.length / 2
  }
  const left = items.filter((item, at) => !isNamed(at ? item : item.slice(verb.length)))
  if (!keepOnly || !left.length || left.length === items.length) return undefined
  return keepOnly(left[0] === items[0] ? left.join('、') : verb + left.join('、'))
}

const RESUMES = /打开|恢复/
const WRONGLY_TICKED = new RegExp(`取消完成|没完成|撤[销回]|[勾弄搞点]错|${RESUMES.source}`)

/**
 * Reopens a todo that 小汐 has just completed (还没买完), or switches a stopped reminder on again (把吃药的提醒再打开).
 */
export function handleReopen({ world, userId, text, answers }: MessageContext): Reply | undefined {
  if (RESUMES.test(text)) {
    const stopped = repeatedOf(world, userId).filter(({ isOff }) => isOff)
    const task = findByName(
      stopped.map((each) => ({ ...each, name: each.title })),
      text,
    )
    if (task) return toolReply(changeSchedule, { id: task.id, from: task.time, change: { enabled: true } })
  }
  const done = todosOf(world)
    .all(userId)
    .find(({ title, completed }) => completed && answers[0]?.includes(`${quoted(title)}完成了`))
  const isWrong = done && (isAbout(done.title, leftIn(text)) || WRONGLY_TICKED.test(text))
  return isWrong ? toolReply(completeTodo, { id: done.id, completed: false }) : undefined
}

export function handleChangeOrCancel(context: MessageContext): Reply | undefined {
  const { text } = context
  // Only the last of several bills with the same name can be meant: 晚饭改成 54 doesn't change an earlier dinner.
  const bills = new Map(atMentionedTime(existingBills(context), context).map((bill) => [bill.name, bill])).values()
  const plans = atMentionedTime(existingPlans(context), context)
  const all = /[元块钱账笔]/.test(text) ? [...bills, ...plans] : [...plans, ...bills]
  // 明天把项目方案改一下 is a plan.
  const { day = '', time } = parseDateTime(text, context.clock)
  const explained = day > context.today || time ? undefined : explainChange(text)
  if (explained && !findByName(all, text)) return textReply(explained)
  // After a message about a reminder, 提前一小时 asks for an earlier reminder. The appointment itself isn't moved.
  const isReminded = ASKS_FOR_REMINDER.test(text) || (text.startsWith('提前') && context.answers[0]?.includes('提醒你'))
  // In 例会取消，面试照旧 only the first part names what is cancelled.
  const cancelled = splitClauses(text).filter((clause) => CANCELS.test(clause))
  const given = cancelled.length === 1 ? findByName(all, cancelled[0]!) : undefined
  return withMentionedRecord(
    given ? [given] : all,
    context,
    (meant) => (isReminded && remindAhead(context, meant)) || changeKnown(context, meant),
  )
}

/** Matches details that can't be changed from the chat: 给午饭加个备注 · 把交水费置顶 */
const DETAILS = /备注|地点|标签|分类|图标|重要|优先级|置顶|归档|分享|拆成|顺序|前面|关键结果/
const ASKS_FOR_DETAIL = new RegExp(`^(?:把|给|将).*(?:${DETAILS.source})|^(?:置顶|归档|分享)`)

/** Matches a change of a kind of record: 把存钱目标改成八万 · 驾照目标推到明年 · 给早起加个提醒 */
const CHANGES_KIND =
  /^(?:把|给|将).*(?:待办|习惯|打卡|目标|提醒).*(?:[改换](?!掉)|删)|^给.*(?:目标.*加|加个?提醒)|(?:待办|习惯|打卡|目标|提醒)[改换推延挪][名成到为迟后]/
/** Matches what follows the name of a record that is changed: 看牙那个改成每月一次 · 看牙是周日 */
const IS_CHANGED = /^.{0,4}改[名成到为叫回]|^是(?!.*[几哪吗?？]).*(?:[今明后]天|[周月号点])/

/** Handles a clear request to change an existing record, so that none is created: 给交水费加个备注 */
export function handleClearChange(context: MessageContext): Reply | undefined {
  const { text } = context
  if (ASKS_FOR_REMINDER.test(text)) return undefined
  const isOneClause = splitClauses(text).length === 1
  const isNamed = [...existingPlans(context), ...existingBills(context)].some(
    ({ name }) =>
      name.length > 1 &&
      text.includes(name) &&
      (ASKS_FOR_DETAIL.test(text) || (isOneClause && IS_CHANGED.test(text.slice(text.indexOf(name) + name.length)))),
  )
  return isNamed || CHANGES_KIND.test(text) ? handleChangeOrCancel(context) : undefined
}

/** Returns undefined if this change isn't possible for the record: a goal, for example, has no time of day. */
function changeKnown(context: MessageContext, known: ExistingRecord): Reply | undefined {
  const { text } = context
  if (DETAILS.test(text.replace(known.name, '')))
    return textReply(`这个要你自己改：在${known.page}里点开${quoted(known.name)}。`)
  const change = parseChange(context, known)
  if (change) return known.change(change)
  const isGivenUp = CANCELS.test(text) || (known.date && NOT_THIS_TIME.test(text))
  if (isGivenUp) return keepOtherItems(known, text) ?? known.remove()
  return questionReply('要改成什么？', quoted(known.name))
}
