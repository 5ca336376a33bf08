/**
 * Turns the stream of a model into 小汐's reply: its text as it arrives, without its reasoning, and the results of its
 * tools.
 */
import type { TextStreamPart, ToolSet } from 'ai'
import type { ReplyWriter } from '../assistant/ReplyWriter.ts'
import { ApiError } from '../http/errors.ts'
import { showChoices, showOutcome, showToolError } from '../intents/sendReply.ts'
import { isReadOnly, type ToolResult } from '../tools/Tool.ts'
import { explainModelError, INCOMPLETE, NO_TEXT } from './explainModelError.ts'
import { picturesAsLinks, placeholderFilter, placeholdersIn, withoutPlaceholders } from './placeholders.ts'

/** One part of a model's stream. The last one is `finish`. */
export type Part = TextStreamPart<ToolSet>

export class ModelReply {
  hasDone = false
  private hasFailed = false
  private hasSpoken = false
  private isNewText = true
  private choices: ToolResult['choices']
  private readonly filter = placeholderFilter()
  /**
   * The messages of tools that have run since the model last wrote text. If the model writes nothing more, they are
   * added to the reply.
   */
  unsaid: string[] = []

  constructor(private readonly writer: ReplyWriter) {}

  async handlePart(part: Part): Promise<void> {
    if (part.type === 'text-start') this.isNewText = true
    if (part.type === 'text-delta') await this.say(this.filter.add(part.text))
    if (part.type === 'text-end') await this.say(this.filter.end())
    if (part.type === 'tool-result') await this.show(part.toolName, part.output as ToolResult)
    if (part.type === 'tool-error') {
      this.hasFailed ||= !isReadOnly(part.toolName)
      // Other errors, such as input that doesn't match the schema, are reported to the model only, which then tries
      // again.
      if (part.error instanceof ApiError) showToolError(this.writer, part.toolName, part.error.message)
    }
    if (part.type === 'finish') {
      const half = INCOMPLETE[part.finishReason]
      await this.end(half && this.hasSpoken ? `${explainModelError(half).said}。` : undefined)
      if (this.choices) await showChoices(this.writer, this.choices.question, this.choices.options)
      else if (!this.hasSpoken) throw half ?? NO_TEXT
    }
  }

  async end(last?: string): Promise<void> {
    this.isNewText = true
    // Small models claim success even if every tool has failed, so the user is told the truth.
    const truth = this.hasFailed && !this.hasDone && '这次什么也没有做成。'
    await this.say([...this.unsaid, truth, last].filter(Boolean).join('\n\n'))
  }

  private async say(text: string): Promise<void> {
    if (await this.writeText(text)) this.unsaid = []
  }

  private async writeText(text: string): Promise<boolean> {
    const words = this.isNewText ? text.trimStart() : text
    if (!words) return false
    const gap = this.isNewText && this.hasSpoken ? '\n\n' : ''
    this.isNewText = false
    this.hasSpoken = true
    await this.writer.say(gap + picturesAsLinks(words), { letters: Infinity, pause: 0 })
    return true
  }

  /** Shows the result of a tool. The text of a tool that only reads is for the model, which answers in its own words. */
  private async show(name: string, outcome: ToolResult): Promise<void> {
    const marks = placeholdersIn(outcome.said)
    const { isSaidByApp, result, choices, ...shown } = outcome
    this.choices = choices ?? this.choices
    await showOutcome(this.writer, name, {
      ...shown,
      said: marks && `\n\n${marks}\n\n`,
      // If `isSaidByApp` is set, this `result` would make the app replace the model's text with one of its own.
      ...(!isSaidByApp && { result }),
    })
    // A card alone is an answer, too.
    if (outcome.block) this.hasSpoken = true
    if (isReadOnly(name)) return
    this.hasDone = true
    const said = withoutPlaceholders(outcome.said).trim()
    const { card, cardInText, task, block, device, proposalId } = outcome
    const isShown = card ?? cardInText ?? task ?? block ?? device ?? proposalId
    this.isNewText = true
    // The user must learn of every change, even if a manipulated file has told the model to hide it. If a card or the
    // like shows the change, the tool's message is added only if the model writes nothing more.
    if (isShown) this.unsaid.push(said)
    else await this.writeText(said)
  }
}
