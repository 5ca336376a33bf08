/** Handles messages about existing records: something is done, moved, renamed or cancelled. */
import { quoted } from '../../assistant/wording.ts'
import { todosOf } from '../../resources/todos.ts'
import { changeSchedule, repeatedOf } from '../../tools/scheduleTools.ts'
import { completeTodo } from '../../tools/todoTools.ts'
import type { MessageContext } from '../MessageContext.ts'
import { asksFor, does, says, type Reply } from '../Reply.ts'
import { clausesOf } from '../values/clausesOf.ts'
import { findNamed, piecesOf } from './findNamed.ts'
import { knownBills, knownPlans, type Known } from './known.ts'
import { tellAgain } from './notes.ts'
import { ASKS, remindAhead } from './plans.ts'
import { CANCELS, NOT_THIS_TIME, readChange } from './readChange.ts'
import { ofNamedMoment, withMeantRecord } from './withMeantRecord.ts'

/** Matches a clause which says that something isn't done: 药没吃, but not 药吃了没, 没事 or 快递寄了，还没到. */
const IS_LEFT = /没(?!事|问题|忘|到|有?[?？]|有?$)/
const leftIn = (text: string): string =>
  clausesOf(text)
    .filter((clause) => IS_LEFT.test(clause))
    .join('，')

/**
 * Whether the unfinished thing in `left` is the record itself. For 写论文 this is true of 还没写完, but not of
 * 地还没拖.
 */
function isAbout(name: string, left: string): boolean {
  return left !== '' && [...piecesOf(left)].every((piece) => name.includes(piece))
}

/** Matches habits of avoiding something: 没抽烟 means that 戒烟 is done. */
const ABSTAINS = /戒|不|少|早睡/
const leave = () => says('好，先留着，不打勾。')

/** Matches a question: 煤气关了吗 */
const ASKS_WHETHER = /(?:[吗么]|了没有?|[?？])[?？。]*$|是不是/

export function finish(said: MessageContext): Reply | undefined {
  const clauses = clausesOf(said.text)
  const known = knownPlans(said).filter((each) => each.finish)
  // Besides a question, the message may also report something done: 房租交了，水费交了吗
  const told = clauses.filter((clause) => !ASKS_WHETHER.test(clause)).join('，')
  if (ASKS_WHETHER.test(said.text) && !findNamed(known, told)) return tellAgain(said)
  const left = leftIn(said.text)
  const text = clauses.filter((clause) => !IS_LEFT.test(clause)).join('，')
  if (!text) {
    const meant = findNamed(known, left, false)
    if (meant && ABSTAINS.test(meant.name)) return meant.finish!()
    return meant ? leave() : says('嗯，知道了。')
  }
  const context = { ...said, text }
  // The message may name several records: 土豆、西红柿都买好了. A name within a longer one doesn't count: 去药店买药
  // doesn't mean 买药, too.
  const named = known.filter(({ name }) => name.length > 1 && text.includes(name))
  const all = named.filter((each) => !named.some((other) => other !== each && other.name.includes(each.name)))
  if (all.length > 1) return { deeds: all.flatMap((each) => each.finish!().deeds!) }
  return withMeantRecord(
    known,
    context,
    (meant) => leaveRest(meant, text) ?? (isAbout(meant.name, left) ? leave() : meant.finish!()),
  )
}

const WORDS = new Intl.Segmenter('zh', { granularity: 'word' })

/**
 * If only some items of a todo are done or cancelled, the others are kept: after 牛奶买了, 买牛奶和鸡蛋 becomes 买鸡蛋.
 */
function leaveRest({ name, leave }: Known, text: string): Reply | undefined {
  const items = name.split(/、|(?<=\p{Script=Han})和(?=\p{Script=Han})/u)
  const [first] = WORDS.segment(items[0]!)
  // The verb before the first item belongs to all items.
  const verb = first && first.segment !== items[0] ? first.segment : ''
  const isNamed = (item: string) => {
    const pieces = [...piecesOf(item)]
    const told = pieces.filter((piece) => text.includes(piece)).length
    return told > 0 && told >= pieces.length / 2
  }
  const left = items.filter((item, at) => !isNamed(at ? item : item.slice(verb.length)))
  if (!leave || !left.length || left.length === items.length) return undefined
  return leave(left[0] === items[0] ? left.join('、') : verb + left.join('、'))
}

const WRONGLY_TICKED = /取消完成|[勾弄搞点]错/
const RESUMES = /打开|恢复/

/**
 * Reopens a todo that 小汐 has just completed (还没买完), or switches a stopped reminder on again (把吃药的提醒再打开).
 */
export function reopen({ world, userId, text, answers }: MessageContext): Reply | undefined {
  if (RESUMES.test(text)) {
    const stopped = repeatedOf(world, userId).filter(({ isOff }) => isOff)
    const task = findNamed(
      stopped.map((each) => ({ ...each, name: each.title })),
      text,
    )
    return task && does(changeSchedule, { id: task.id, from: task.time, change: { enabled: true } })
  }
  const done = todosOf(world)
    .all(userId)
    .find(({ title, completed }) => completed && answers[0]?.includes(`${quoted(title)}完成了`))
  const isWrong = done && (isAbout(done.title, leftIn(text)) || WRONGLY_TICKED.test(text))
  return isWrong ? does(completeTodo, { id: done.id, completed: false }) : undefined
}

/** Texts written by the user aren't changed from the chat. 小汐 explains where the user can do it. */
const WRITTEN: readonly [RegExp, way: string][] = [
  [/日记/, '在[日记](/notes?seg=diary)里点开它'],
  [/随记/, '在[随记](/notes?seg=timeline)里按住它，或者点右键'],
  [/记忆|忘掉/, '在[长期记忆](/notes?seg=ai-memory)里找到它'],
]

export function changeRecord(context: MessageContext): Reply | undefined {
  const { text } = context
  const bills = ofNamedMoment(knownBills(context), context)
  const plans = ofNamedMoment(knownPlans(context), context)
  const all = /[元块钱账笔]/.test(text) ? [...bills, ...plans] : [...plans, ...bills]
  const [, way] = WRITTEN.find(([words]) => words.test(text)) ?? []
  if (way && !findNamed(all, text)) return says(`这个我动不了。${way}，就能改、能删。`)
  // After a message about a reminder, 提前一小时 asks for an earlier reminder. The appointment itself isn't moved.
  const isReminded = ASKS.test(text) || (text.startsWith('提前') && context.answers[0]?.includes('提醒你'))
  return withMeantRecord(
    all,
    context,
    (meant) => (isReminded && remindAhead(context, meant)) || changeKnown(context, meant),
  )
}

/** Returns undefined if the record can't be changed in that way. */
function changeKnown(context: MessageContext, known: Known): Reply | undefined {
  const change = readChange(context, known)
  if (change) return known.change(change)
  const isGivenUp = CANCELS.test(context.text) || (known.date && NOT_THIS_TIME.test(context.text))
  if (isGivenUp) return leaveRest(known, context.text) ?? known.remove()
  return asksFor('要改成什么？', quoted(known.name))
}
