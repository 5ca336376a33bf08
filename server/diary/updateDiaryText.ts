/** Applies the latest changes of jottings to the text of the diary that was generated from them. */
import type { Diary } from '../resources/diaries.ts'
import { sourcesOf, type JottingText } from './jottingsOfDay.ts'

type DiaryText = Pick<Diary, 'content' | 'sourceRefs' | 'nightHeadings'>

interface Paragraph {
  text: string
  /** The jotting that this paragraph repeats word for word. Not set if the user has edited the paragraph. */
  id?: string
}

const GAP = '\n\n'

/** Adds a full stop where a jotting has none. */
const asSentence = (words: string): string => words.replace(/([^。！？…~.!?])$/, '$1。')

const isHeading = ({ text }: Paragraph): boolean => text.startsWith('## ')

/** Splits the diary into paragraphs, and finds those that come from jottings. */
function readParagraphs({ content, sourceRefs = [] }: DiaryText): Paragraph[] {
  const paragraphs: Paragraph[] = content.trim() ? content.split(GAP).map((text) => ({ text })) : []
  for (const { anchor, ids } of sourceRefs) {
    const copy = paragraphs.find(({ id, text }) => !id && anchor && [anchor, asSentence(anchor)].includes(text.trim()))
    if (copy) copy.id = ids[0]
  }
  return paragraphs
}

/**
 * Adds new jottings, follows changed ones, and removes those that aren't in `jottings` any more. Everything else stays in
 * place. A paragraph that the user has edited is the user's own, even if it came from a jotting.
 *
 * `jottings` must be sorted by time.
 */
export function updateDiaryText(
  diary: DiaryText,
  jottings: readonly JottingText[],
): Required<Pick<Diary, 'content' | 'sourceRefs'>> {
  const { sourceRefs = [], nightHeadings } = diary
  const refsOf = (id: string) => sourceRefs.filter(({ ids }) => ids.includes(id))
  let paragraphs = readParagraphs(diary)
  const ownText = paragraphs.flatMap(({ id, text }) => (id ? [] : text)).join(GAP)
  const refs: typeof sourceRefs = []

  // A new jotting goes below the one that was written before it. If there is none, it goes above the first jotting in the
  // diary. If the diary contains no jottings, they go below the user's text, but above what the app has added at night.
  const first = paragraphs.findIndex(({ id }) => id)
  let place = first < 0 && !nightHeadings ? paragraphs.length : Math.max(first, 0)
  for (const jotting of jottings) {
    const { id, words } = jotting
    const known = refsOf(id)
    const copies = paragraphs.filter((paragraph) => paragraph.id === id)
    const isEdited = copies.length < known.length
    if (copies.length) place = paragraphs.indexOf(copies.at(-1)!) + 1
    // If the user has edited this jotting in the diary, it is probably the text that follows here.
    else
      known.forEach(() => {
        const next = paragraphs[place]
        if (next && !next.id && !isHeading(next)) place += 1
      })
    if (isEdited || (!known.length && ownText.includes(words))) {
      refs.push(...known)
      continue
    }
    refs.push(...sourcesOf(jotting))
    if (known.map(({ anchor }) => anchor).join(GAP) === words) continue
    const at = copies[0] ? paragraphs.indexOf(copies[0]) : place
    paragraphs = paragraphs.filter((paragraph) => !copies.includes(paragraph))
    // The diary that is generated at night repeats jottings without any change.
    paragraphs.splice(at, 0, { id, text: nightHeadings ? words : asSentence(words) })
    place = at + 1
  }

  const isIn = ({ ids }: { ids: string[] }, texts: readonly { id?: string }[]) =>
    texts.some(({ id = '' }) => ids.includes(id))
  // If a missing jotting was edited in the diary, its references stay, but without text. Otherwise the jotting would be
  // added again when it returns from the private space.
  const edited = sourceRefs.filter((ref) => !isIn(ref, jottings) && !isIn(ref, paragraphs))
  refs.push(...edited.map((ref) => ({ ...ref, anchor: '' })))
  const left = paragraphs.filter(({ id }) => !id || jottings.some((jotting) => jotting.id === id))
  return { content: joinParagraphs(left, nightHeadings), sourceRefs: refs }
}

/** Leaves out headings below which nothing is left. */
function joinParagraphs(paragraphs: readonly Paragraph[], headings: readonly string[] = []): string {
  const isEmpty = (next?: Paragraph) => !next || isHeading(next)
  return paragraphs
    .filter(({ text }, at) => !headings.includes(text) || !isEmpty(paragraphs[at + 1]))
    .map(({ text }) => text)
    .join(GAP)
}
