/**
 * Understands a message without a language model. It either continues the conversation (好 · 算了 · 明天呢 ·
 * 晚上八点吧), or is a request of its own.
 */
import { dropProposal } from '../tools/dropProposal.ts'
import { CERTAIN, classifyIntent, isQuestion } from './classifier/classifyIntent.ts'
import { extractTitle } from './classifier/extractTitle.ts'
import { handleByPrefix } from './handleByPrefix.ts'
import { handleRequest } from './handleRequest.ts'
import { handleChangeOrCancel } from './handlers/changesAndCompletion.ts'
import type { MessageContext } from './MessageContext.ts'
import { CANCELS } from './parsing/parseChange.ts'
import { parseDateTime } from './parsing/parseDateTime.ts'
import { DETAILS_SEPARATOR, isDetailQuestion, isValueQuestion, textReply, toolReply, type Reply } from './Reply.ts'

/**
 * Longer messages are mostly stories, and many of their words would be mistaken for requests. So only their first words
 * are checked (`handleByPrefix`).
 */
const MAX_CHARACTERS = 300

export function understandMessage(context: MessageContext): Reply | undefined {
  if (context.text.length > MAX_CHARACTERS) return handleByPrefix(context)
  const reply = agreeOrDecline(context)
  // If 小汐 has offered nothing, 确认 is neither a new todo nor the answer to a question.
  if (reply || AGREES.test(context.text)) return reply
  return repeatForOtherDays(context) ?? completeRequest(context) ?? moveToTime(context) ?? handleRequest(context)
}

const NEVER_MIND =
  /^[那还是就先]*(?:(?:算了|不用了?|不了|不要了?|没事了?|取消|[不别][改换写删]了?|留着)[吧啦，,。!！谢\s]*)+$/
const AGREES = /^(?:[好行对嗯是要的呀啊吧呗啦，,。!！\s]|可以|确[认定])+$/

function agreeOrDecline(context: MessageContext): Reply | undefined {
  const { text, offeredChoice, answers } = context
  const isConfirming = answers[0]?.includes('你点了确认')
  if (NEVER_MIND.test(text))
    return isConfirming ? toolReply(dropProposal, {}) : (cancelLast(context) ?? textReply('好，那就先不动。'))
  if (isConfirming && AGREES.test(text)) return textReply('点一下上面的「确认执行」，我就照做。点过了就不用管它。')
  return offeredChoice && (text === offeredChoice || AGREES.test(text))
    ? understandMessage(previousContext(context))?.ifConfirmed
    : undefined
}

/** Matches answers in which 小汐 has explained that it can't do something. */
const REFUSES = /要你自己|动不了|还不会/

/**
 * If the user writes 取消, cancels the plan or bill that 小汐's last answer mentions. Nothing is cancelled if 小汐
 * has just asked something, or has just answered a question.
 */
function cancelLast(context: MessageContext): Reply | undefined {
  const { text, offeredChoice, userMessages, answers } = context
  const [last = ''] = answers
  const isOpen = offeredChoice || isDetailQuestion(last) || REFUSES.test(last) || isQuestion(userMessages[0] ?? '')
  return !isOpen && CANCELS.test(text) ? handleChangeOrCancel({ ...context, assistantMessages: [last] }) : undefined
}

/** The context as it was for the user's previous message. */
const previousContext = ({
  userMessages: [text = '', ...userMessages],
  answers,
  assistantMessages,
  ...context
}: MessageContext): MessageContext => ({
  ...context,
  text,
  userMessages,
  answers: answers.slice(1),
  assistantMessages: assistantMessages.slice(assistantMessages.indexOf(answers[0] ?? '') + 1),
  offeredChoice: undefined,
})

const DAYS = /[今明后昨前]天|[这上下]个?(?:周|星期|礼拜|月)|[今去]年/
const OTHER_DAYS = new RegExp(`^那?(?:${DAYS.source})呢[?？]?$`)

/** Repeats the user's last question for another day: 明天呢 */
function repeatForOtherDays(context: MessageContext): Reply | undefined {
  const { text, userMessages } = context
  if (!OTHER_DAYS.test(text)) return undefined
  const asked = userMessages.find((each) => !OTHER_DAYS.test(each) && isQuestion(each))
  return asked === undefined
    ? undefined
    : handleRequest({ ...context, text: text.replace(/呢.*/, asked.replace(DAYS, '')) })
}

/**
 * A message with one of these intents is never an answer to a question of 小汐: the user asks something else, or wants
 * something to be done at once.
 */
const NEVER_ANSWERS =
  /^(?:planQuestion|spendingQuestion|progressQuestion|search|abilities|focus|meditation|workout|sound|theme|voice|speakingStyle)$/
const MAX_ANSWER_LENGTH = 15
/** Matches questions in which 小汐 asks for the text of a diary or a note. The answer can be about anything. */
const ASKS_FOR_TEXT = /(?:哪一幕|记住什么)？$/
function isUnrelated(context: MessageContext): boolean {
  const {
    text,
    answers: [question = ''],
  } = context
  const { name, probability } = classifyIntent(text)[0]!
  return (
    (NEVER_ANSWERS.test(name) && probability > CERTAIN) ||
    (isValueQuestion(question) && text.length > MAX_ANSWER_LENGTH) ||
    // 午饭 26 isn't a name but a new request.
    (question.endsWith('怎么叫你？') && !/^(?:smallTalk|userName)$/.test(name) && probability > CERTAIN) ||
    (question.endsWith('要改成什么？') && !isNewValue(context)) ||
    // 明天三点提醒我开会 is a new request, but 妈妈提醒我多穿点 may be a sentence for the diary.
    (ASKS_FOR_TEXT.test(question) && text.includes('提醒我') && name !== 'smallTalk')
  )
}

const PARTICLES = /[吧呀啊。！!就好行]/g

/** Whether the answer to 「奶茶」要改成什么？ is a new name, time or amount. */
function isNewValue({ text, clock, answers: [question = ''] }: MessageContext): boolean {
  const { name, probability } = classifyIntent(text)[0]!
  const { day, time, rest } = parseDateTime(text, clock)
  // 周五 is a new day, but 周五去银行 is a new request.
  if (day || time) return !rest.replace(PARTICLES, '')
  // 午饭 30 is a new bill, but 30 alone is the new amount for 奶茶.
  if (name === 'expense') return question.includes(extractTitle(text, name))
  // 你看着办, 谢谢 and 删了吧 aren't new names.
  return name !== 'changeOrCancel' && (name !== 'smallTalk' || probability < CERTAIN)
}

/** If 小汐 has asked for details, perhaps several times, the answers are read together with the original request. */
function completeRequest(context: MessageContext): Reply | undefined {
  const { text, answers, userMessages } = context
  const asked = answers.findIndex((answer) => !isDetailQuestion(answer))
  const all = [text, ...userMessages.slice(0, asked < 0 ? answers.length : asked)]
  // If the user sends an example prompt again, the request starts anew. Otherwise the prompt would count as an answer.
  const start = all.findIndex((each) => handleByPrefix({ ...context, text: each }))
  const parts = all.slice(1, start < 0 ? undefined : start + 1)
  if (!parts.length || isUnrelated(context)) return undefined
  // After 要改成什么？, 周五 or 28 块 is the new value of a record and must not create a second one.
  const isChange = answers[0]?.endsWith('要改成什么？')
  const { day, time } = parseDateTime(text, context.clock)
  const whole = (isChange ? handleChangeOrCancel : handleRequest)({
    ...context,
    text: [text, ...parts].reverse().join(isChange && !day && !time ? `${DETAILS_SEPARATOR}改成` : DETAILS_SEPARATOR),
    requestWithoutText: ASKS_FOR_TEXT.test(answers[0] ?? '') ? parts.at(-1) : undefined,
  })
  return whole?.toolCalls || whole?.ifConfirmed || (isDetailQuestion(whole?.said) && whole?.said !== answers[0])
    ? whole
    : undefined
}

/** A message that is only a time moves the record that was mentioned last. */
function moveToTime(context: MessageContext): Reply | undefined {
  const { time, rest } = parseDateTime(context.text, context.clock)
  return time && !rest.replace(PARTICLES, '') ? handleChangeOrCancel(context) : undefined
}
