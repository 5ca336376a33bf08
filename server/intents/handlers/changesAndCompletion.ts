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
import { existingBills, existingPlans, manualChangeReply, type ExistingRecord } from './existingRecords.ts'
import { findByName, keywordsOf } from './findByName.ts'
import { handleSearch } from './notesAndSearch.ts'
import { explainChange } from './pageLinks.ts'
import { ASKS_FOR_REMINDER, remindAhead } from './todosAndReminders.ts'
import { atMentionedTime, withMentionedRecord } from './withMentionedRecord.ts'

/**
 * Matches a clause which says that something isn't done (药没吃), or only partly (写了一半 · 快写完了 · 在修了 · 写不完了).
 * Doesn't match 药吃了没, 没事, 快递寄了，还没到, 不用提醒了, 快递取完了, 很快就写完了 or 现在吃了.
 */
const IS_LEFT = /没(?!事|问题|忘|到|有?[?？]|有?$)|不(?!用)|[一大]半|还[剩差]|快(?!递|就).{1,2}[完好]了|(?<!现)在.了/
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

/** Matches habits of avoiding something. 今天没抽烟 is a success for 戒烟, but 没做到 isn't, so the user is asked. */
const ABSTAINS = /戒|不|少/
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
    if (meant && ABSTAINS.test(meant.name))
      return {
        question: `要给${quoted(meant.name)}打卡吗？`,
        choices: ['打卡', '不用了'],
        ifConfirmed: meant.finish!(),
      }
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

const RESUMES = /打开|恢复/
const WRONGLY_TICKED = /取消完成|没完成|撤[销回]|[勾弄搞点]错|恢复/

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
  const explained = explainChange(text)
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
const DETAILS = /备注|地点|标签|分类|图标|重要|优先级|置顶|归档|分享|拆成|顺序|关键结果/

/**
 * Whether the text after 改成 is certainly a new name, as in 取快递改成寄快递. In 面试改成线上, where both have no character in
 * common, it's probably a detail.
 */
const isNewName = (text: string, old: string, name: string): boolean =>
  /名|叫|标题/.test(text) || [...keywordsOf(name)].some((piece) => old.includes(piece))

/** Returns undefined if this change isn't possible for the record: a goal, for example, has no time of day. */
function changeKnown(context: MessageContext, known: ExistingRecord): Reply | undefined {
  const { text } = context
  if (DETAILS.test(text.replace(known.name, ''))) return manualChangeReply(known.name, known.page)
  const change = parseChange(context, known)
  const reply = change && known.change(change)
  if (reply?.toolCalls && change?.name && !isNewName(text, known.name, change.name)) {
    const question = `要把${quoted(known.name)}改名叫${quoted(change.name)}吗？`
    return { question, choices: ['改名', '不用了'], ifConfirmed: reply }
  }
  if (change) return reply
  const isGivenUp = CANCELS.test(text) || (known.date && NOT_THIS_TIME.test(text))
  if (isGivenUp) return keepOtherItems(known, text) ?? known.remove()
  return questionReply('要改成什么？', quoted(known.name))
}
