/** Handles messages about existing records: something is done, moved, renamed or cancelled. */
import { quoted } from '../../assistant/wording.ts'
import { todosOf } from '../../resources/todos.ts'
import { changeSchedule, repeatedOf } from '../../tools/scheduleTools.ts'
import { completeTodo } from '../../tools/todoTools.ts'
import type { MessageContext } from '../MessageContext.ts'
import { CANCELS, NOT_THIS_TIME, parseChange } from '../parsing/parseChange.ts'
import { splitClauses } from '../parsing/splitClauses.ts'
import { questionReply, textReply, toolReply, type Reply } from '../Reply.ts'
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
    if (meant && ABSTAINS.test(meant.name)) return meant.finish!()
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
    known,
    context,
    (meant) => keepOtherItems(meant, text) ?? (isAbout(meant.name, left) ? leaveOpen() : meant.finish!()),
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

const WRONGLY_TICKED = /取消完成|[勾弄搞点]错/
const RESUMES = /打开|恢复/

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
    return task && toolReply(changeSchedule, { id: task.id, from: task.time, change: { enabled: true } })
  }
  const done = todosOf(world)
    .all(userId)
    .find(({ title, completed }) => completed && answers[0]?.includes(`${quoted(title)}完成了`))
  const isWrong = done && (isAbout(done.title, leftIn(text)) || WRONGLY_TICKED.test(text))
  return isWrong ? toolReply(completeTodo, { id: done.id, completed: false }) : undefined
}

/** Texts written by the user aren't changed from the chat. 小汐 explains where the user can do it. */
const WRITTEN: readonly [RegExp, way: string][] = [
  [/日记/, '在[日记](/notes?seg=diary)里点开它'],
  [/随记/, '在[随记](/notes?seg=timeline)里按住它，或者点右键'],
  [/记忆|忘掉/, '在[长期记忆](/notes?seg=ai-memory)里找到它'],
]

export function handleChangeOrCancel(context: MessageContext): Reply | undefined {
  const { text } = context
  // Only the last of several bills with the same name can be meant: 晚饭改成 54 doesn't change an earlier dinner.
  const bills = new Map(atMentionedTime(existingBills(context), context).map((bill) => [bill.name, bill])).values()
  const plans = atMentionedTime(existingPlans(context), context)
  const all = /[元块钱账笔]/.test(text) ? [...bills, ...plans] : [...plans, ...bills]
  const [, way] = WRITTEN.find(([words]) => words.test(text)) ?? []
  if (way && !findByName(all, text)) return textReply(`这个我动不了。${way}，就能改、能删。`)
  // After a message about a reminder, 提前一小时 asks for an earlier reminder. The appointment itself isn't moved.
  const isReminded = ASKS_FOR_REMINDER.test(text) || (text.startsWith('提前') && context.answers[0]?.includes('提醒你'))
  return withMentionedRecord(
    all,
    context,
    (meant) => (isReminded && remindAhead(context, meant)) || changeKnown(context, meant),
  )
}

/** Returns undefined if this change isn't possible for the record: a goal, for example, has no time of day. */
function changeKnown(context: MessageContext, known: ExistingRecord): Reply | undefined {
  const change = parseChange(context, known)
  if (change) return known.change(change)
  const isGivenUp = CANCELS.test(context.text) || (known.date && NOT_THIS_TIME.test(context.text))
  if (isGivenUp) return keepOtherItems(known, context.text) ?? known.remove()
  return questionReply('要改成什么？', quoted(known.name))
}
