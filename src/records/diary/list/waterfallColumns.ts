import { clamp } from '@/core/clamp'
import { markdownToPlainText } from '@/markdown/markdownToPlainText'
import type { DiaryEntry } from '@/services/DiariesApi'

/** Distributes the cards of the diary list over columns by their estimated heights, before any picture has loaded. */

type CardFields = Pick<DiaryEntry, 'content' | 'images' | 'mood' | 'location' | 'tags'> & { weather?: string | null }

const CHARACTERS_A_LINE = 11

const linesOf = (text: string): number => Math.ceil(text.length / CHARACTERS_A_LINE)

const excerpts = new WeakMap<object, string>()

/**
 * The text of a diary in one line. It is cached, because the heights of all cards are estimated again whenever more
 * diaries are loaded.
 */
export function diaryExcerpt(diary: Pick<DiaryEntry, 'content'>): string {
  const known = excerpts.get(diary)
  if (known !== undefined) return known
  // No card shows more than these 600 characters.
  const text = markdownToPlainText((diary.content ?? '').slice(0, 600))
  const excerpt = text.replace(/\s+/g, ' ').trim()
  excerpts.set(diary, excerpt)
  return excerpt
}

/** Width divided by height. Very long and very wide photos are cropped. */
export function coverAspectRatio({ width, height }: { width?: number | null; height?: number | null }): number {
  const ratio = Number(width) / Number(height)
  return Number.isFinite(ratio) && ratio > 0 ? clamp(ratio, 0.62, 1.45) : 1
}

export const textCoverMinHeight = (excerpt: string): number => 26 + 21 * clamp(linesOf(excerpt), 2, 6)

function estimateCardHeight(diary: CardFields): number {
  const excerpt = diaryExcerpt(diary)
  const photo = diary.images?.[0]
  const words = excerpt ? 19 * clamp(linesOf(excerpt), 1, 2) : 0
  const cover = photo ? 180 / coverAspectRatio(photo) + words : textCoverMinHeight(excerpt)
  const hasMeta = diary.mood || diary.location || diary.weather
  return 16 + cover + (hasMeta ? 18 : 0) + (diary.tags?.length ? 22 : 0) + 26
}

/** Two columns below 684 px, else three. */
export const waterfallColumnCount = (width: number): number =>
  Number.isFinite(width) && width > 0 ? clamp(Math.floor((width + 12) / 232), 2, 3) : 2

/** Puts each diary into the column that is the shortest so far. So the newest diaries are at the top of all columns. */
export function distributeWaterfallColumns<Diary extends CardFields>(
  diaries: readonly Diary[],
  columns: number,
): Diary[][] {
  const dealt = Array.from({ length: clamp(Math.floor(columns), 1, 3) }, () => ({ height: 0, diaries: [] as Diary[] }))
  for (const diary of diaries) {
    const shortest = dealt.reduce((least, column) => (column.height < least.height ? column : least))
    shortest.diaries.push(diary)
    shortest.height += estimateCardHeight(diary)
  }
  return dealt.map((column) => column.diaries)
}
