import { syntaxTree } from '@codemirror/language'
import type { EditorState, Range } from '@codemirror/state'
import { Decoration, EditorView, ViewPlugin, WidgetType, type DecorationSet, type ViewUpdate } from '@codemirror/view'
import { parseMarkdownVideoSrc, resolveImageSrc } from '@/markdown/media/mediaAddresses'
import type { Tree, TreeNode } from './diaryLanguage'
import { markOf, PLACEHOLDER } from './textMarks'

/** Shows markdown formatted while it is being edited. Its marks are visible only where the caret is. */

const SPANS: Record<string, string> = {
  StrongEmphasis: 'diary-bold',
  Emphasis: 'diary-italic',
  Underline: 'diary-underline',
  Strikethrough: 'diary-strike',
  Highlight: 'diary-highlight',
  InlineCode: 'diary-code',
  Link: 'diary-link',
  ListMark: 'diary-list-mark',
}
const MARKS = new Set(['EmphasisMark', 'UnderlineMark', 'StrikethroughMark', 'HighlightMark', 'CodeMark', 'LinkMark'])
const LINES: Record<string, string> = {
  ATXHeading1: 'diary-heading-1',
  ATXHeading2: 'diary-heading-2',
  ATXHeading3: 'diary-heading-3',
  ATXHeading4: 'diary-heading-3',
  ATXHeading5: 'diary-heading-3',
  ATXHeading6: 'diary-heading-3',
  Blockquote: 'diary-quote',
  FencedCode: 'diary-code-line',
}

const spans = new Map(Object.entries(SPANS).map(([name, className]) => [name, Decoration.mark({ class: className })]))
const lines = new Map(Object.entries(LINES).map(([name, className]) => [name, Decoration.line({ class: className })]))
const hidden = Decoration.replace({})
const faint = Decoration.mark({ class: 'diary-mark' })

class Bullet extends WidgetType {
  override eq = () => true
  override toDOM(): HTMLElement {
    const dot = document.createElement('span')
    dot.textContent = '•'
    dot.className = 'diary-list-mark'
    return dot
  }
}
const bullet = Decoration.replace({ widget: new Bullet() })

class Picture extends WidgetType {
  constructor(
    private readonly url: string,
    private readonly alt: string,
    private readonly open: (url: string) => void,
  ) {
    super()
  }
  override eq(other: Picture): boolean {
    return other.url === this.url && other.alt === this.alt
  }
  override toDOM(view: EditorView): HTMLElement {
    const frame = document.createElement('span')
    frame.className = 'diary-picture'
    const picture = document.createElement('img')
    Object.assign(picture, { src: this.url, alt: this.alt || '图片', draggable: false })
    picture.onload = () => view.requestMeasure()
    picture.onerror = () => (frame.textContent = '图片无法加载')
    // A click on the picture must not move the caret.
    frame.onmousedown = (event) => event.preventDefault()
    picture.onclick = () => this.open(this.url)
    frame.append(picture)
    return frame
  }
  override ignoreEvent = () => true
}

type OpenPicture = (url: string) => void

type Place = Pick<TreeNode, 'name' | 'from' | 'to'>

interface Preview {
  decorations: DecorationSet
  /** Pictures, and the marks of formats. The caret moves over each of them as over one character. */
  atomicRanges: DecorationSet
}

function draw(view: EditorView, openPicture: OpenPicture): Preview {
  const { state } = view
  const found: Range<Decoration>[] = []
  const atomicRanges: Range<Decoration>[] = []
  const isTouched = touchTest(state, view.hasFocus)
  const hideUnless = (isShown: boolean, from: number, to: number) => {
    if (from < to) found.push((isShown ? faint : hidden).range(from, to))
  }
  const enter = (node: Place & { node: TreeNode }): boolean | void => {
    const { name, from, to } = node
    const parent = node.node.parent
    if (name === 'Image') {
      const picture = readPicture(state, node)
      if (!picture) return false
      const shown = Decoration.replace({ widget: new Picture(picture.url, picture.alt, openPicture) }).range(from, to)
      found.push(shown)
      atomicRanges.push(shown)
      return false
    }
    const line = lines.get(name)
    if (line)
      for (let at = state.doc.lineAt(from); ; at = state.doc.line(at.number + 1)) {
        found.push(line.range(at.from))
        if (at.to >= to) break
      }
    if (name === 'ListMark' && to - from === 1) found.push(bullet.range(from, to))
    else if (spans.has(name) && from < to) found.push(spans.get(name)!.range(from, to))
    if (MARKS.has(name) && parent && parent.name !== 'FencedCode') {
      hideUnless(isTouched(parent.from, parent.to), from, to)
      // The arrow keys pass the invisible placeholder together with the mark after it.
      const hasPlaceholder = state.sliceDoc(from - 1, from) === PLACEHOLDER
      if (markOf(parent)) atomicRanges.push(hidden.range(hasPlaceholder ? from - 1 : from, to))
    }
    if (name === 'URL' && parent?.name === 'Link') hideUnless(isTouched(parent.from, parent.to), from, to)
    if (name === 'HeaderMark' || name === 'QuoteMark') {
      const at = state.doc.lineAt(from)
      const blank = state.sliceDoc(to, to + 1) === ' ' ? 1 : 0
      hideUnless(isTouched(at.from, at.to), from, to + blank)
    }
    return undefined
  }
  for (const { from, to } of view.visibleRanges) syntaxTree(state).iterate({ from, to, enter })
  return { decorations: Decoration.set(found, true), atomicRanges: Decoration.set(atomicRanges, true) }
}

const touchTest =
  ({ selection }: EditorState, hasFocus: boolean) =>
  (from: number, to: number): boolean =>
    hasFocus && selection.ranges.some((range) => range.from <= to && range.to >= from)

function readPicture(state: EditorState, { from, to }: Place): { url: string; alt: string } | undefined {
  const [, alt = '', src = ''] = /^!\[(.*?)\]\(\s*<?([^\s)>]+)/s.exec(state.sliceDoc(from, to)) ?? []
  const url = resolveImageSrc(src)
  return url && !parseMarkdownVideoSrc(src).isVideo && !/^javascript:/i.test(url) ? { url, alt } : undefined
}

export const livePreview = (openPicture: OpenPicture) =>
  ViewPlugin.fromClass(
    class {
      preview: Preview
      private tree: Tree | undefined

      constructor(view: EditorView) {
        this.preview = draw(view, openPicture)
        this.tree = syntaxTree(view.state)
      }

      update({ view, changes, docChanged, selectionSet, viewportChanged, focusChanged, state }: ViewUpdate) {
        // While the user composes a Chinese word with an input method, the preview isn't drawn again. That would interrupt
        // the input.
        if (view.composing) {
          if (docChanged) {
            const { decorations, atomicRanges } = this.preview
            this.preview = { decorations: decorations.map(changes), atomicRanges: atomicRanges.map(changes) }
          }
          this.tree = undefined
          return
        }
        const tree = syntaxTree(state)
        if (!docChanged && !selectionSet && !viewportChanged && !focusChanged && tree === this.tree) return
        this.tree = tree
        this.preview = draw(view, openPicture)
      }
    },
    {
      decorations: (plugin) => plugin.preview.decorations,
      provide: (plugin) =>
        EditorView.atomicRanges.of((view) => view.plugin(plugin)?.preview.atomicRanges ?? Decoration.none),
    },
  )
