/**
 * Understands a message without a language model. It either continues the conversation (好 · 算了 · 明天呢 ·
 * 晚上八点吧), or is a request of its own.
 */
import { gistOf, isQuestion, PLAIN } from '../gist/gistOf.ts'
import { titleIn } from '../gist/titleIn.ts'
import { sumsIn } from '../plugins/finance/readSums.ts'
import { dropProposal } from '../tools/dropProposal.ts'
import { lead } from './lead.ts'
import { leadByOpening } from './leadByOpening.ts'
import type { MessageContext } from './MessageContext.ts'
import { asksForValue, does, isAsking, NEXT, says, type Reply } from './Reply.ts'
import { readWhen } from './values/readWhen.ts'
import { CANCELS } from './ways/readChange.ts'
import { changeRecord } from './ways/records.ts'

/** A longer message is taken for a story: it contains many words that would be a request elsewhere. */
const MOST_LETTERS = 300

export const understand = (context: MessageContext): Reply | undefined =>
  context.text.length > MOST_LETTERS ? leadByOpening(context) : (continueConversation(context) ?? lead(context))

const NEVER_MIND = /^(?:算了|不用了?|不了|不要了?|没事了?|取消)[吧啦，,。!！谢]*$/
const AGREES = /^(?:[好行对嗯是要的呀啊吧呗啦，,。!！\s]|可以|确[认定])+$/

function continueConversation(context: MessageContext): Reply | undefined {
  const { text, offered, earlier, answers } = context
  const isConfirming = answers[0]?.includes('你点了确认')
  if (NEVER_MIND.test(text))
    return isConfirming ? does(dropProposal, {}) : (cancelLast(context) ?? says('好，那就先不动。'))
  if (!earlier.length) return undefined
  if (isConfirming && AGREES.test(text)) return says('点一下上面的「确认执行」，我就照做。点过了就不用管它。')
  if (offered && (text === offered || AGREES.test(text))) return understand(previousContext(context))?.wanted
  return repeatForOtherDays(context) ?? completeRequest(context) ?? moveToTime(context)
}

/**
 * Cancels what was planned just before: 取消. Does nothing if 小汐 is waiting for an answer, or if the user has only
 * asked a question.
 */
function cancelLast(context: MessageContext): Reply | undefined {
  const { text, offered, earlier, answers } = context
  const [last = ''] = answers
  const isOpen = offered || isAsking(last) || isQuestion(earlier[0] ?? '')
  return !isOpen && CANCELS.test(text) ? changeRecord({ ...context, told: [last] }) : undefined
}

/** The context as it was for the user's previous message. */
const previousContext = ({
  earlier: [text = '', ...earlier],
  answers,
  told,
  ...context
}: MessageContext): MessageContext => ({
  ...context,
  text,
  earlier,
  answers: answers.slice(1),
  told: told.slice(told.indexOf(answers[0] ?? '') + 1),
  offered: undefined,
})

const DAYS = /[今明后昨前]天|[这上下]个?(?:周|星期|礼拜|月)|[今去]年/
const OTHER_DAYS = new RegExp(`^那?(?:${DAYS.source})呢[?？]?$`)

/** Repeats the user's last question for another day: 明天呢 */
function repeatForOtherDays(context: MessageContext): Reply | undefined {
  const { text, earlier } = context
  if (!OTHER_DAYS.test(text)) return undefined
  const asked = earlier.find((each) => !OTHER_DAYS.test(each) && isQuestion(each))
  return asked === undefined ? undefined : lead({ ...context, text: text.replace(/呢.*/, asked.replace(DAYS, '')) })
}

/** Gists that never answer a question of 小汐: other questions, and things to be done at once. */
const NO_ANSWERS = /^(?:plans|sums|recall|progress|able|focus|calm|workout|sound|look|voice|manner)$/
const FEW_LETTERS = 15
function isUnrelated({ text, answers }: MessageContext): boolean {
  const { name, share } = gistOf(text)[0]!
  return (NO_ANSWERS.test(name) && share > PLAIN) || (asksForValue(answers[0]) && text.length > FEW_LETTERS)
}

/** If 小汐 has asked for details, perhaps several times, the answers are read together with the original request. */
function completeRequest(context: MessageContext): Reply | undefined {
  const { text, answers, earlier } = context
  const asked = answers.findIndex((answer) => !isAsking(answer))
  const parts = earlier.slice(0, asked < 0 ? answers.length : asked)
  if (!parts.length || isUnrelated(context)) return undefined
  // After 要改成什么？, 28 块 is the new amount of a bill and must not create a second one.
  const isNewSum = answers[0]?.endsWith('要改成什么？') && sumsIn(text).length > 0 && !titleIn(text, 'bill')
  const whole = lead({ ...context, text: [text, ...parts].reverse().join(isNewSum ? `${NEXT}改成` : NEXT) })
  return whole?.deeds || (isAsking(whole?.said) && whole?.said !== answers[0]) ? whole : undefined
}

const PARTICLES = /[吧呀啊。！!就好行]/g

/** A message that is only a time moves the record that was mentioned last. */
function moveToTime(context: MessageContext): Reply | undefined {
  const { time, rest } = readWhen(context.text, context.clock)
  return time && !rest.replace(PARTICLES, '') ? changeRecord(context) : undefined
}
