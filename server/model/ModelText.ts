/** Gathers what a model writes into one text. */
import type { TextStreamPart, ToolSet } from 'ai'
import { markFilter } from './marks.ts'
import { CUT_OFF } from './readFailure.ts'

export class ModelText {
  whole = ''
  private readonly filter = markFilter()

  constructor(private readonly onPiece: (piece: string) => void = () => {}) {}

  take(part: TextStreamPart<ToolSet>): void {
    if (part.type === 'text-delta') this.add(this.filter.add(part.text))
    // Half a text would take the place of the whole one that it changes.
    if (part.type === 'finish' && part.finishReason === 'length') throw CUT_OFF
  }

  end(): boolean {
    this.add(this.filter.end())
    return this.whole.trim().length > 0
  }

  private add(piece: string): void {
    if (!piece) return
    this.whole += piece
    this.onPiece(piece)
  }
}
