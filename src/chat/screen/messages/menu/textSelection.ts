/**
 * Text selection within a message. During a long press the browser begins selections of its own, which would get in the
 * way of the menu. The app therefore marks the selections that it has made itself, and can clear the others.
 */
import { sentenceAt, wordAt } from './wordsAt'

export interface Point {
  x: number
  y: number
}

export interface Caret {
  node: Text
  offset: number
}

const WRITTEN = '.chat-md, .briefing-skin'
const BLOCK = 'p,li,h1,h2,h3,h4,h5,h6,blockquote,pre,td,th,dd,dt,figcaption,summary'
const OPERATED =
  "button, a, input, textarea, select, img, video, audio, [role='button'], [contenteditable='true'], [data-voice-scrub]"
const UNREADABLE = "button, [role='button'], svg, [hidden], [aria-hidden='true'], [style*='display: none']"

const madeHere = new WeakSet<Range>()

const elementOf = (node: Node): Element | null => (node instanceof Element ? node : node.parentElement)

/** Whether the target is a control, such as a button or a link: a press there must not select text. */
export const isOperated = (target: EventTarget | null): boolean =>
  target instanceof Node && Boolean(elementOf(target)?.closest(OPERATED))

export function rangeIn(box: Element): Range | undefined {
  const selection = getSelection()
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined
  return range && !range.collapsed && box.contains(range.commonAncestorContainer) ? range : undefined
}

export function ownRangeIn(box: Element): Range | undefined {
  const range = rangeIn(box)
  return range && madeHere.has(range) ? range : undefined
}

export const selectedTextIn = (box: Element): string => (rangeIn(box) ? getSelection()!.toString().trim() : '')

/**
 * Marks the current selection as made by the app. The range is read from the browser, which may have replaced the app's
 * range with a copy.
 */
export function markAsOwn(box: Element): void {
  const range = rangeIn(box)
  if (range) madeHere.add(range)
}

export function clearForeignSelection(box: Element): void {
  if (rangeIn(box) && !ownRangeIn(box)) getSelection()?.removeAllRanges()
}

export function caretAt({ x, y }: Point): Caret | undefined {
  const position = document.caretPositionFromPoint?.(x, y)
  const range = position ? undefined : document.caretRangeFromPoint?.(x, y)
  const node = position?.offsetNode ?? range?.startContainer
  return node instanceof Text ? { node, offset: position?.offset ?? range!.startOffset } : undefined
}

/** The text element of a message that contains `node`; undefined for its buttons, cards and pictures. */
export function writtenAround(node: Node, box: Element): HTMLElement | undefined {
  const written = elementOf(node)?.closest<HTMLElement>(WRITTEN)
  return written && box.contains(written) ? written : undefined
}

/** The paragraph, table cell or list item around a text. */
function blockAround(node: Text, box: Element): Element | undefined {
  const root = writtenAround(node, box)
  if (!root || isOperated(node)) return undefined
  const block = node.parentElement!.closest(BLOCK)
  return block && root.contains(block) ? block : root
}

const textsOf = (element: Element): Text[] => {
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
  const texts: Text[] = []
  while (walker.nextNode()) texts.push(walker.currentNode as Text)
  return texts
}

export const firstWrittenText = (box: Element): Text | undefined =>
  [...box.querySelectorAll(WRITTEN)]
    .flatMap(textsOf)
    .find((text) => text.data.trim() && !text.parentElement?.closest(UNREADABLE))

/**
 * Selects a part of the paragraph around `caret`. `find` chooses the part. If `point` is given but isn't on that part,
 * nothing is selected.
 */
function selectAround(
  caret: Caret,
  box: Element,
  find: (text: string, offset: number) => readonly [number, number] | undefined,
  point?: Point,
): HTMLElement | undefined {
  const block = blockAround(caret.node, box)
  if (!block) return undefined
  const texts = textsOf(block)
  const before = texts.slice(0, texts.indexOf(caret.node)).reduce((length, { data }) => length + data.length, 0)
  const span = find(texts.map(({ data }) => data).join(''), before + caret.offset)
  if (!span) return undefined
  const range = document.createRange()
  range.setStart(...placeAt(texts, span[0], false))
  range.setEnd(...placeAt(texts, span[1], true))
  if (point && !linesOf(range).some((line) => holds(line, point))) return undefined
  showRange(range, box)
  return writtenAround(caret.node, box)
}

/**
 * Returns the text node at an offset in the joined `texts`, and the position in this node. Exactly between two nodes,
 * the end of a selection is placed in the first one, and a start in the second.
 */
function placeAt(texts: readonly Text[], offset: number, isEnd: boolean): [Text, number] {
  let rest = offset
  for (const text of texts) {
    if (rest < text.length || (isEnd && rest === text.length)) return [text, rest]
    rest -= text.length
  }
  const last = texts[texts.length - 1]!
  return [last, last.length]
}

const holds = ({ left, right, top, bottom }: DOMRect, { x, y }: Point): boolean =>
  x >= left && x <= right && y >= top && y <= bottom

export const linesOf = (range: Range): DOMRect[] =>
  [...range.getClientRects()].filter(({ width, height }) => width > 0 && height > 0)

export function showRange(range: Range, box: Element): void {
  const selection = getSelection()
  selection?.removeAllRanges()
  selection?.addRange(range)
  markAsOwn(box)
}

export const selectWord = (caret: Caret, box: Element, point?: Point) => selectAround(caret, box, wordAt, point)

/** For a double click: the sentence, or the whole paragraph where there is none. */
export const selectSentence = (caret: Caret, box: Element) =>
  selectAround(caret, box, (text, offset) => sentenceAt(text, offset) ?? [0, text.length])

/**
 * For the menu entry "选择文字". Keeps an existing selection; otherwise selects the pressed word, or else the first
 * sentence.
 */
export function selectSomeText(box: Element, caret: Caret | undefined): HTMLElement | undefined {
  const range = rangeIn(box)
  const selected = range && writtenAround(range.commonAncestorContainer, box)
  if (selected) {
    markAsOwn(box)
    return selected
  }
  const held = caret?.node.isConnected ? selectWord(caret, box) : undefined
  const first = firstWrittenText(box)
  return held ?? (first && selectSentence({ node: first, offset: 0 }, box))
}
