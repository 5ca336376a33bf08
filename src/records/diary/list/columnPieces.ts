import type { DiaryEntry } from '@/services/DiariesApi'
import type { WaterfallView } from './useWaterfallView'
import { coverAspectRatio, diaryExcerpt } from './waterfallColumns'

/** In a long column, only the cards near the viewport are rendered. Spacers of the same height replace the others. */

export interface ColumnView extends Pick<WaterfallView, 'from' | 'to' | 'rem' | 'heights'> {
  columnWidth: number
}

type CardFields = Pick<DiaryEntry, 'id' | 'content' | 'images' | 'mood' | 'location' | 'tags'>

/** A diary whose card is rendered, or the height of a spacer. */
export type ColumnPiece<Diary> = Diary | number

export function cutColumn<Diary extends CardFields>(
  column: readonly Diary[],
  view: ColumnView,
  /** Ids of diaries that are rendered even if they are far from the viewport. */
  wantedIds: readonly (string | null | undefined)[] = [],
): ColumnPiece<Diary>[] {
  const pieces: ColumnPiece<Diary>[] = []
  let spacer = 0
  let top = 0
  for (const diary of column) {
    const height = view.heights.get(diary.id) ?? expectedHeight(diary, view)
    const isDrawn = (top + height > view.from && top < view.to) || wantedIds.includes(diary.id)
    top += height
    if (!isDrawn) spacer += height
    else {
      if (spacer) pieces.push(spacer)
      pieces.push(diary)
      spacer = 0
    }
  }
  if (spacer) pieces.push(spacer)
  return pieces
}

/**
 * Estimates the height of a card that was never rendered. The estimate may be wrong by one line, until the card is
 * measured.
 */
function expectedHeight(diary: CardFields, { columnWidth, rem }: ColumnView): number {
  const em = rem / 16
  const excerpt = diaryExcerpt(diary)
  // Latin letters are half as wide as Chinese ones.
  const length = excerpt.length - (excerpt.match(/[ -~]/g)?.length ?? 0) / 2
  const linesOf = (letter: number, most: number) =>
    Math.min(most, Math.ceil(length / Math.max(1, Math.floor((columnWidth - 30) / (letter * em)))))
  const photo = diary.images?.[0]
  const words = photo ? 16 + 22 * linesOf(14, 2) : 42 + 26 * Math.max(1, linesOf(16, 6))
  const facts = [diary.mood || diary.location, diary.tags?.length].filter(Boolean).length
  const cover = photo ? (columnWidth - 2) / coverAspectRatio(photo) : 0
  return cover + 2 + em * (words + 20 * facts + 42)
}
