/**
 * Finds the reply to a message that doesn't refer to earlier ones. Its intent, called gist, is recognised by a
 * classifier, and `WAYS` has a function for each gist.
 */
import { gistOf, PLAIN } from '../gist/gistOf.ts'
import { titleIn } from '../gist/titleIn.ts'
import { sumsIn } from '../plugins/finance/readSums.ts'
import { leadByOpening } from './leadByOpening.ts'
import type { MessageContext } from './MessageContext.ts'
import type { Deed, Reply } from './Reply.ts'
import { clausesOf } from './values/clausesOf.ts'
import { readAhead } from './values/readLength.ts'
import { readWhen } from './values/readWhen.ts'
import { WAYS } from './ways.ts'
import { findNamed } from './ways/findNamed.ts'
import { knownPlans } from './ways/known.ts'
import { moveTab } from './ways/manners.ts'
import { ASKS } from './ways/plans.ts'
import { CANCELS } from './ways/readChange.ts'
import { changeRecord, finish, reopen } from './ways/records.ts'
import { controlRunning } from './ways/rest.ts'

/** The first of these functions that understands the message gives the reply. */
export function lead(context: MessageContext): Reply | undefined {
  for (const way of [leadByOpening, moveTab, controlRunning, reopen, leadCorrection, leadTwoRequests, leadByGist]) {
    const reply = way(context)
    if (reply && isValid(reply)) return reply
  }
  return undefined
}

/** Whether the input of all tools is valid. After a misunderstanding, the name or the amount may be invalid. */
const isValid = ({ deeds = [] }: Reply): boolean =>
  deeds.every(({ tool, input }) => tool.input.safeParse(input).success)

const CORRECTS = /[，,\s]*[啊哦哎呃]?(?:不对|[说记]错了|算了(?=[\d一二两三四五六七八九十]))[，,\s是]*/

/** Handles a message that corrects itself: 明早八点叫我，啊不对，八点半 · 打车花了 45，不对是 54 */
function leadCorrection(context: MessageContext): Reply | undefined {
  const [told = '', right] = context.text.split(CORRECTS)
  // The message may correct an existing record instead: 不对，牙医是明天下午两点
  const change = !told && right ? changeRecord({ ...context, text: right }) : undefined
  if (change?.deeds) return change
  const reply = told && right ? leadByGist({ ...context, text: told }) : undefined
  if (reply?.deeds?.length !== 1) return undefined
  const [{ tool, input }] = reply.deeds as [Deed]
  const { time, day } = readWhen(right!, context.clock, input as { date?: string; time?: string })
  const [amount] = time ? [] : sumsIn(right!)
  if (!time && !day && !amount) return undefined
  const put = { ...(time && { time }), ...(day && { date: day }), ...(amount && { amount }) }
  return { ...reply, deeds: [{ tool, input: { ...(input as object), ...put } }] }
}

/** Pairs of gists whose second part continues the first: 明天看牙，提前半小时提醒我 · 别提醒了，我已经取了 */
const CONTINUES = /^(?:(?:todo|repeat|habit|goal|done) change|change done|(?:bill|income) billfix)$/
const IS_PAID = /^(?:bill|income)$/

/** Whether both parts of a message belong to one request. */
function areOneWish([first, second]: readonly string[], [one, other]: readonly string[]): boolean {
  if (one === other) return true
  if (CONTINUES.test(`${one} ${other}`) || readAhead(second!)) return true
  // In 中午去菜市场，买菜花了 36 the first part isn't a todo but belongs to the expense.
  return one === 'todo' && IS_PAID.test(other!) && !ASKS.test(first!)
}

/** Handles two requests in one message: 午饭花了 18，顺便提醒我三点开会 */
function leadTwoRequests(context: MessageContext): Reply | undefined {
  const clauses = clausesOf(context.text)
  for (let at = 1; at < clauses.length; at++) {
    const parts = [clauses.slice(0, at), clauses.slice(at)].map((part) => part.join('，'))
    const gists = parts.map((part) => gistOf(part)[0]!)
    const names = gists.map(({ name }) => name)
    // In 别提醒了，我已经吃了 only the second part tells what is done. In 快递不用提醒了，我拿到了 the first part names
    // it, so the whole message is read.
    if (names.join(' ') === 'change done' && CANCELS.test(parts[0]!))
      return finish(findNamed(knownPlans(context), parts[0]!) ? context : { ...context, text: parts[1]! })
    // In 帮我订个外卖，地址是… the request can't be fulfilled, so its details, which may even be a password, aren't
    // saved.
    if (names.join(' ') === 'cannot keep') return leadByGist({ ...context, text: parts[0]! })
    if (gists.some(({ name, share }) => share < PLAIN || !WAYS[name]) || areOneWish(parts, names)) continue
    const deeds = parts.map((part, which) => {
      // In 猫粮买好了，花了 138 the second part doesn't name what was paid for, so the whole message is read.
      const isNameless = IS_PAID.test(names[which]!) && !titleIn(part, names[which]!)
      return leadByGist({ ...context, text: isNameless ? context.text : part })?.deeds
    })
    // In 血压量好了，135/85 both parts lead to the same action, which is done once.
    const isSame = JSON.stringify(deeds[0]) === JSON.stringify(deeds[1])
    if (deeds[0] && deeds[1]) return { deeds: isSame ? deeds[0] : [...deeds[0], ...deeds[1]] }
  }
  return undefined
}

/** From the first probability on 小汐 acts at once, from the second one on it asks first. */
const SURE = 0.6
const LIKELY = 0.25
/** If the probability of a mere story (the gist `talk`) is below this, 小汐 acts without asking. */
const NO_STORY = 0.1

function leadByGist(context: MessageContext): Reply | undefined {
  const gists = gistOf(context.text)
  const story = gists.find(({ name }) => name === 'talk')!.share
  for (const { name, share } of gists) {
    const way = WAYS[name]
    if (!way || share < LIKELY) return undefined
    const reply = way.lead(context)
    if (!reply) continue
    if (!reply.deeds || !way.offer || share > SURE || story < NO_STORY) return reply
    const [question, choice] = way.offer
    return { question, choices: [choice, '不用了'], wanted: reply }
  }
  return undefined
}
