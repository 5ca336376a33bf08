/** Sends a reply to the chat: uses its tools, and shows their results, its text and its choices. */
import { showApproval, showBlock, showChoice } from '../assistant/blocks.ts'
import type { Stage } from '../assistant/Stage.ts'
import { Refusal } from '../http/refusals.ts'
import { perform, type Outcome } from '../tools/Tool.ts'
import type { Reply, ToolCall } from './Reply.ts'

/** `messageId` is the id of the message that is answered. */
export async function sendReply(
  stage: Stage,
  { toolCalls = [], said, choices, question = '这样说就可以：' }: Reply,
  messageId: string,
): Promise<void> {
  for (const [at, call] of toolCalls.entries()) {
    if (at > 0) await stage.say('\n\n')
    await runTool(stage, call, `${messageId}:${at}`)
  }
  if (said) await stage.say(toolCalls.length ? `\n\n${said}` : said)
  if (choices) await showChoices(stage, question, choices)
}

/** The app shows only two or three choices, and none longer than this. */
const MAX_CHOICE_LENGTH = 30

async function showChoices(stage: Stage, question: string, choices: readonly string[]): Promise<void> {
  const fitting = choices.filter((choice) => choice.length <= MAX_CHOICE_LENGTH).slice(0, 3)
  if (fitting.length === 1) fitting.push('不用了')
  if (fitting.length) await showChoice(stage, question, fitting)
  else await stage.say(question)
}

async function runTool(stage: Stage, { tool, input }: ToolCall, clientId: string): Promise<void> {
  const { world, turn } = stage
  const { userId, sessionId, origin, isCall } = turn
  const { name } = tool
  let outcome: Outcome
  try {
    outcome = await perform(tool, { world, userId, sessionId, origin, isCall, clientId }, input)
  } catch (failure) {
    if (!(failure instanceof Refusal)) throw failure
    showRefusal(stage, name, failure.message)
    return stage.say(`没有做成：${failure.message}。`)
  }
  await showOutcome(stage, name, outcome)
}

export const showRefusal = (stage: Stage, name: string, error: string): void =>
  stage.event('tool_result', { name, success: false, result: { success: false, error }, error })

/** Shows the result of a tool: its text, its card, and the operation that the user has to confirm. */
export async function showOutcome(stage: Stage, name: string, outcome: Outcome): Promise<void> {
  const { said, card, cardInText, task, block, device, proposalId, result, isSaidByApp } = outcome
  stage.event('tool_result', { name, success: true, result: { success: true, data: device, ...result } })
  if (cardInText) stage.keepCard(cardInText)
  if (task) stage.event('async_task_created', task)
  if (isSaidByApp) stage.replaceText(said)
  else await stage.say(said, { letters: 6 })
  if (card) stage.card(card.event, card.card)
  if (block) await showBlock(stage, block)
  if (proposalId) await showApproval(stage, proposalId)
}
