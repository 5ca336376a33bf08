/**
 * Finds the reply to a request. Its intent is recognised by a classifier, and `INTENT_HANDLERS` has a function for each
 * intent.
 */
import { parseAmounts } from '../plugins/finance/parseAmounts.ts'
import { CERTAIN, classifyIntent } from './classifier/classifyIntent.ts'
import { extractTitle } from './classifier/extractTitle.ts'
import { handleByPrefix } from './handleByPrefix.ts'
import { handleChangeOrCancel, handleDone, handleReopen } from './handlers/changesAndCompletion.ts'
import { existingPlans } from './handlers/existingRecords.ts'
import { findByName } from './handlers/findByName.ts'
import { handleUnknownToWriteDown, handleSmallTalkToWriteDown } from './handlers/notesAndSearch.ts'
import { handleTabMove } from './handlers/personalization.ts'
import { handlePlaybackControl } from './handlers/timersAndSounds.ts'
import { ASKS_FOR_REMINDER } from './handlers/todosAndReminders.ts'
import { sinceLastRequest } from './handlers/withMentionedRecord.ts'
import { handleWorkspaceRecord } from './handlers/workspaceRecords.ts'
import { INTENT_HANDLERS } from './intentHandlers.ts'
import type { MessageContext } from './MessageContext.ts'
import { CANCELS } from './parsing/parseChange.ts'
import { parseDateTime } from './parsing/parseDateTime.ts'
import { parseLeadTime } from './parsing/parseDuration.ts'
import { splitClauses } from './parsing/splitClauses.ts'
import type { Reply, ToolCall } from './Reply.ts'

/** The first of these functions that understands the message gives the reply. */
export function handleRequest(context: MessageContext): Reply | undefined {
  for (const handler of [
    handleByPrefix,
    handleWorkspaceRecord,
    handleTabMove,
    handlePlaybackControl,
    handleReopen,
    handleCorrection,
    handleTwoRequests,
    handleSmallTalkToWriteDown,
    handleByIntent,
    handleUnknownToWriteDown,
  ]) {
    const reply = handler(context)
    if (reply && isValid(reply)) return reply
  }
  return undefined
}

/** Whether the input of all tools is valid. After a misunderstanding, the name or the amount may be invalid. */
const isValid = ({ toolCalls = [] }: Reply): boolean =>
  toolCalls.every(({ tool, input }) => tool.input.safeParse(input).success)

const CORRECTS = /[，,\s]*[啊哦哎呃]?(?:不对|[说记写]错了|算了(?=[，,\s]*[\d一二两三四五六七八九十]))[，,\s是]*/

/** Handles a message that corrects itself: 明早八点叫我，啊不对，八点半 · 打车花了 45，不对是 54 */
function handleCorrection(context: MessageContext): Reply | undefined {
  const [told = '', right] = context.text.split(CORRECTS)
  // The message may correct an existing record instead: 不对，牙医是明天下午两点
  const change =
    !told && right
      ? handleChangeOrCancel({ ...context, text: right, assistantMessages: sinceLastRequest(context) })
      : undefined
  if (change?.toolCalls) return change
  const reply = told && right ? handleByIntent({ ...context, text: told }) : undefined
  if (reply?.toolCalls?.length !== 1) return undefined
  const [{ tool, input }] = reply.toolCalls as [ToolCall]
  const { time, day } = parseDateTime(right!, context.clock, input as { date?: string; time?: string })
  const [amount] = time ? [] : parseAmounts(right!)
  if (!time && !day && !amount) return undefined
  const put = { ...(time && { time }), ...(day && { date: day }), ...(amount && { amount }) }
  return { ...reply, toolCalls: [{ tool, input: { ...(input as object), ...put } }] }
}

/**
 * Pairs of intents whose second part continues the first: 明天看牙，提前半小时提醒我 · 别提醒了，我已经取了 · 我老公不叫大伟，叫阿伟
 */
const CONTINUES =
  /^(?:(?:todo|recurringReminder|habit|goal|done) changeOrCancel|changeOrCancel done|note userName|(?:expense|income) (?:billCorrection|changeOrCancel))$/
const IS_PAID = /^(?:expense|income)$/

/** Whether both parts of a message belong to one request. */
function areOneRequest([first, second]: readonly string[], [one, other]: readonly string[]): boolean {
  if (one === other) return true
  if (CONTINUES.test(`${one} ${other}`) || parseLeadTime(second!)) return true
  // In 中午去菜市场，买菜花了 36 the first part isn't a todo but belongs to the expense.
  return one === 'todo' && IS_PAID.test(other!) && !ASKS_FOR_REMINDER.test(first!)
}

/** Handles two requests in one message: 午饭花了 18，顺便提醒我三点开会 */
function handleTwoRequests(context: MessageContext): Reply | undefined {
  // The text of a diary or a note may sound like another request, but isn't one.
  if (context.requestWithoutText) return undefined
  const clauses = splitClauses(context.text)
  for (let at = 1; at < clauses.length; at++) {
    const parts = [clauses.slice(0, at), clauses.slice(at)].map((part) => part.join('，'))
    const intents = parts.map((part) => classifyIntent(part)[0]!)
    const names = intents.map(({ name }) => name)
    // In 别提醒了，我已经吃了 only the second part tells what is done. In 快递不用提醒了，我拿到了 the first part names
    // the thing, so the whole message is read.
    if (names.join(' ') === 'changeOrCancel done' && CANCELS.test(parts[0]!))
      return handleDone(findByName(existingPlans(context), parts[0]!) ? context : { ...context, text: parts[1]! })
    // In 帮我订个外卖，地址是… the request can't be fulfilled, so its details, which may even be a password, aren't
    // saved. They are saved if the user asks for it: 帮我打个电话给老王，记一下他的号码是… In 红烧肉 冰糖放二十克 the first part
    // isn't clearly a request, so the whole message is a note.
    if (names.join(' ') === 'unsupported note' && intents[0]!.probability > SURE && !parts[1]!.includes('记'))
      return handleByIntent({ ...context, text: parts[0]! })
    if (
      intents.some(({ name, probability }) => probability < CERTAIN || !INTENT_HANDLERS[name]) ||
      areOneRequest(parts, names)
    )
      continue
    const toolCalls = parts.map((part, which) => {
      // In 猫粮买好了，花了 138 the second part doesn't name what was paid for, so the whole message is read.
      const isNameless = IS_PAID.test(names[which]!) && !extractTitle(part, names[which]!)
      const request = { ...context, text: isNameless ? context.text : part }
      return (handleWorkspaceRecord(request) ?? handleByIntent(request))?.toolCalls
    })
    // In 血压量好了，135/85 both parts lead to the same action, which is done once.
    const isSame = JSON.stringify(toolCalls[0]) === JSON.stringify(toolCalls[1])
    if (toolCalls[0] && toolCalls[1]) return { toolCalls: isSame ? toolCalls[0] : [...toolCalls[0], ...toolCalls[1]] }
  }
  return undefined
}

/** If an intent is less likely than this, 小汐 asks the user before it creates a record. */
const SURE = 0.6
/** If an intent is less likely than this, 小汐 doesn't act on it. */
const LIKELY = 0.25
/** If the intent `smallTalk` is less likely than this, the user probably wants something, so 小汐 acts without asking. */
const UNLIKELY_SMALL_TALK = 0.1

function handleByIntent(context: MessageContext): Reply | undefined {
  // After 写日记 and the question what to write, 每天都这么忙 is the text of the diary, not a request for a habit. So only the
  // original request is classified.
  const intents = classifyIntent(context.requestWithoutText ?? context.text)
  const smallTalk = intents.find(({ name }) => name === 'smallTalk')!.probability
  // 看看这张晚霞 is about the photo that was sent with it, which 小汐 can't see. Only a clear request is carried out.
  const enough = context.hasFiles ? SURE : LIKELY
  for (const { name, probability } of intents) {
    const handler = INTENT_HANDLERS[name]
    if (!handler || probability < enough) return undefined
    const reply = handler.handle(context)
    if (!reply) continue
    if (!reply.toolCalls || !handler.confirmation || probability > SURE || smallTalk < UNLIKELY_SMALL_TALK) return reply
    const [question, choice] = handler.confirmation
    return { question, choices: [choice, '不用了'], ifConfirmed: reply }
  }
  return undefined
}
