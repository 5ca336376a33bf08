/** Puts what a model sends into the reply: its words as they come, without its thoughts, and what its tools have done. */
import type { TextStreamPart, ToolSet } from 'ai'
import type { Stage } from '../assistant/Stage.ts'
import { Refusal } from '../http/refusals.ts'
import { onlyLooks, type Outcome } from '../tools/Tool.ts'
import { showOutcome, showRefusal } from '../wishes/giveReply.ts'
import { markFilter, marksIn, picturesAsLinks, withoutMarks } from './marks.ts'
import { HALF, NO_WORDS, readFailure } from './readFailure.ts'

/** Of what a model sends; the last is `finish`. */
export type Part = TextStreamPart<ToolSet>

export class ModelReply {
  hasDone = false
  private hasFailed = false
  private hasSpoken = false
  private isNewText = true
  private readonly filter = markFilter()
  /** What its tools have done since the model last spoke. */
  unsaid: string[] = []

  constructor(private readonly stage: Stage) {}

  async take(part: Part): Promise<void> {
    if (part.type === 'text-start') this.isNewText = true
    if (part.type === 'text-delta') await this.say(this.filter.add(part.text))
    if (part.type === 'text-end') await this.say(this.filter.end())
    if (part.type === 'tool-result') await this.show(part.toolName, part.output as Outcome)
    if (part.type === 'tool-error') {
      this.hasFailed ||= !onlyLooks(part.toolName)
      // A call that didn't fit is the model's own affair: it hears of it, and tries again.
      if (part.error instanceof Refusal) showRefusal(this.stage, part.toolName, part.error.message)
    }
    if (part.type === 'finish') {
      const half = HALF[part.finishReason]
      await this.end(half && this.hasSpoken ? `${readFailure(half).said}。` : undefined)
      if (!this.hasSpoken) throw half ?? NO_WORDS
    }
  }

  async end(last?: string): Promise<void> {
    this.isNewText = true
    // Small models claim that it is done also when every tool has failed.
    const truth = this.hasFailed && !this.hasDone && '这次什么也没有做成。'
    await this.say([...this.unsaid, truth, last].filter(Boolean).join('\n\n'))
  }

  private async say(text: string): Promise<void> {
    if (await this.tell(text)) this.unsaid = []
  }

  private async tell(text: string): Promise<boolean> {
    const words = this.isNewText ? text.trimStart() : text
    if (!words) return false
    const gap = this.isNewText && this.hasSpoken ? '\n\n' : ''
    this.isNewText = false
    this.hasSpoken = true
    await this.stage.say(gap + picturesAsLinks(words), { letters: Infinity, pause: 0 })
    return true
  }

  /** The model hears what a tool says, and tells it in its own words. */
  private async show(name: string, outcome: Outcome): Promise<void> {
    const marks = marksIn(outcome.said)
    const { isSaidByApp, result, ...shown } = outcome
    await showOutcome(this.stage, name, {
      ...shown,
      said: marks && `\n\n${marks}\n\n`,
      // It would make the app put its own words in the place of the model's.
      ...(!isSaidByApp && { result }),
    })
    if (onlyLooks(name)) return
    this.hasDone = true
    const said = withoutMarks(outcome.said).trim()
    const { card, cardInText, task, block, device, proposalId } = outcome
    const isShown = card ?? cardInText ?? task ?? block ?? device ?? proposalId
    this.isNewText = true
    // It is told in any case: a file may have given the model orders, and told it to keep quiet. Where the user sees it,
    // the model's own words will do.
    if (isShown) this.unsaid.push(said)
    else await this.tell(said)
  }
}
