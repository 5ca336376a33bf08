/** Sends a reply to the chat: uses its tools, and shows their results, its text and its choices. */
import { showApproval, showBlock, showChoice } from '../assistant/blocks.ts'
import type { ReplyWriter } from '../assistant/ReplyWriter.ts'
import { ApiError } from '../http/errors.ts'
import { executeTool, type ToolResult } from '../tools/Tool.ts'
import type { Reply, ToolCall } from './Reply.ts'

/** `messageId` is the id of the message that is answered. */
export async function sendReply(
  writer: ReplyWriter,
  { toolCalls = [], said, choices, question = '这样说就可以：' }: Reply,
  messageId: string,
): Promise<void> {
  for (const [at, call] of toolCalls.entries()) {
    if (at > 0) await writer.say('\n\n')
    await runTool(writer, call, `${messageId}:${at}`)
  }
  if (said) await writer.say(toolCalls.length ? `\n\n${said}` : said)
  if (choices) await showChoices(writer, question, choices)
}

/** The app shows only two or three choices, and none longer than this. */
const MAX_CHOICE_LENGTH = 30

export async function showChoices(writer: ReplyWriter, question: string, choices: readonly string[]): Promise<void> {
  const fitting = choices.filter((choice) => choice.length <= MAX_CHOICE_LENGTH).slice(0, 3)
  if (fitting.length === 1) fitting.push('不用了')
  if (fitting.length) await showChoice(writer, question, fitting)
  else await writer.say(question)
}

async function runTool(writer: ReplyWriter, { tool, input }: ToolCall, clientId: string): Promise<void> {
  const { world, turn } = writer
  const { userId, sessionId, origin, isCall } = turn
  const { name } = tool
  let outcome: ToolResult
  try {
    outcome = await executeTool(tool, { world, userId, sessionId, origin, isCall, clientId }, input)
  } catch (failure) {
    if (!(failure instanceof ApiError)) throw failure
    showToolError(writer, name, failure.message)
    return writer.say(`没有做成：${failure.message}。`)
  }
  await showOutcome(writer, name, outcome)
}

export const showToolError = (writer: ReplyWriter, name: string, error: string): void =>
  writer.event('tool_result', { name, success: false, result: { success: false, error }, error })

/** Shows the result of a tool: its text, its card, and the operation that the user has to confirm. */
export async function showOutcome(writer: ReplyWriter, name: string, outcome: ToolResult): Promise<void> {
  const { said, card, cardInText, task, block, device, proposalId, result, isSaidByApp } = outcome
  writer.event('tool_result', { name, success: true, result: { success: true, data: device, ...result } })
  if (cardInText) writer.saveCard(cardInText)
  if (task) writer.event('async_task_created', task)
  if (isSaidByApp) writer.replaceText(said)
  else await writer.say(said, { letters: 6 })
  if (card) writer.card(card.event, card.card)
  if (block) await showBlock(writer, block)
  if (proposalId) await showApproval(writer, proposalId)
}
