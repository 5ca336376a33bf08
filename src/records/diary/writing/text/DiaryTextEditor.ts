import { defaultKeymap, history, historyKeymap, redo, undo } from '@codemirror/commands'
import { EditorState, Transaction, type TransactionSpec } from '@codemirror/state'
import { EditorView, keymap, placeholder } from '@codemirror/view'
import { createStore } from 'zustand/vanilla'
import { copyText, pasteText, takePhotos } from './clipboard'
import { diaryLanguage } from './diaryLanguage'
import type { TextMark } from './formattedText'
import { livePreview } from './livePreview'
import { pairedMarks } from './pairedMarks'
import { breakLine, dropLineMark, findListMarker, toggleList, type ListKind } from './textLists'
import { activeMarks, canMark, findNextLetter, selectedMarkdown, tidyMarks, toggleMark } from './textMarks'

/** The formats at the caret, for the toolbar. */
export interface TextFormats {
  active: readonly TextMark[]
  canMark: boolean
  list?: ListKind
  hasSelection: boolean
}

interface DiaryTextEditorOptions {
  text: string
  takesFocus?: boolean
  hint: string
  /** The name of the text for screen readers. */
  label?: string
  onChange: (text: string) => void
  /** Called when speech is transcribed only after the page was left. `join` adds its text to the diary's current text. */
  onLateText?: (join: (now: string) => string) => void
  onOpenPicture: (url: string) => void
  /** Photos that were pasted or dropped into the text. */
  onPhotos: (files: File[]) => void
}

/** An editor for markdown that shows the text formatted. Its document is the markdown itself. */
export class DiaryTextEditor {
  readonly formats = createStore<TextFormats>()(() => ({ active: [], canMark: true, hasSelection: false }))
  private view!: EditorView
  /** The text that was last passed to `onChange` or `show`. */
  private known = ''
  /** Only set after the editor was removed, so that `insert` calls it only for text that arrives late. */
  private onLateText: DiaryTextEditorOptions['onLateText']

  /** Creates the editor in `parent`. Returns the function that removes it. */
  mount(parent: HTMLElement, options: DiaryTextEditorOptions): () => void {
    this.known = options.text
    this.onLateText = undefined
    const { onPhotos } = options
    this.view = new EditorView({
      parent,
      state: EditorState.create({
        doc: options.text,
        selection: { anchor: options.text.length },
        extensions: [
          history(),
          EditorView.domEventHandlers({
            keydown: ({ key }) => {
              if (key === 'Backspace') this.skipMarks(-1)
              if (key === 'Delete') this.skipMarks(1)
            },
            copy: copyText,
            cut: copyText,
            paste: (event, view) => pasteText(event.clipboardData, view, onPhotos),
            drop: (event) => takePhotos(event.dataTransfer, onPhotos),
          }),
          keymap.of([
            { key: 'Enter', run: () => this.apply(breakLine) },
            { key: 'Backspace', run: () => this.apply(dropLineMark) },
            ...(['bold', 'italic', 'underline'] as const).map((mark) => ({
              key: `Mod-${mark[0]!}`,
              run: () => this.toggleMark(mark),
            })),
            ...historyKeymap,
            ...defaultKeymap,
          ]),
          EditorView.lineWrapping,
          diaryLanguage,
          pairedMarks,
          // For text that is dragged with the mouse.
          EditorView.clipboardOutputFilter.of((_text, state) => selectedMarkdown(state)),
          livePreview(options.onOpenPicture),
          placeholder(options.hint),
          EditorView.contentAttributes.of({
            'aria-label': options.label ?? '日记正文',
            autocapitalize: 'sentences',
            autocorrect: 'on',
            spellcheck: 'true',
          }),
          EditorView.updateListener.of(({ docChanged, selectionSet, focusChanged, state, view }) => {
            if (docChanged) {
              this.known = writtenText(state)
              options.onChange(this.known)
            }
            if (docChanged || selectionSet) this.showFormats(state)
            const hasLeft = selectionSet || (focusChanged && !view.hasFocus)
            const changes = hasLeft && !docChanged && !view.composing ? tidyMarks(state) : []
            // The undo history joins changes with this event to the user's last one. So "undo" reverts both at once.
            if (changes.length) view.dispatch({ changes, userEvent: 'input.type.compose', filter: false })
          }),
        ],
      }),
    })
    this.showFormats(this.view.state)
    if (options.takesFocus) this.view.focus()
    return () => {
      this.view.destroy()
      this.onLateText = options.onLateText
    }
  }

  undo = (): boolean => undo(this.view)
  redo = (): boolean => redo(this.view)
  toggleMark = (mark: TextMark): boolean => this.apply((state) => ({ ...toggleMark(state, mark), filter: false }))
  toggleList = (kind: ListKind): boolean => this.apply((state) => toggleList(state, kind))

  /**
   * Inserts text at the caret. If the page was left while speech was being transcribed, `onLateText` adds the text to
   * the diary.
   */
  insert(text: string): void {
    const before = writtenText(this.view.state)
    this.view.dispatch(this.view.state.replaceSelection(text), { scrollIntoView: true, userEvent: 'input' })
    const after = writtenText(this.view.state)
    this.onLateText?.((now) => (now === before ? after : [now.trimEnd(), text].filter(Boolean).join('\n\n')))
  }

  /**
   * Shows a text that was changed outside of this editor. Only the difference is replaced, so that the caret keeps its
   * place.
   */
  show(text: string): void {
    if (text === this.known) return
    const old = this.view.state.doc.toString()
    const shorter = Math.min(old.length, text.length)
    let from = 0
    while (from < shorter && old[from] === text[from]) from++
    let tail = 0
    while (tail < shorter - from && old[old.length - 1 - tail] === text[text.length - 1 - tail]) tail++
    this.view.dispatch({
      changes: { from, to: old.length - tail, insert: text.slice(from, text.length - tail) },
      // Not added to the undo history, because "undo" would delete text that was written on another device.
      annotations: Transaction.addToHistory.of(false),
    })
  }

  /** Returns false if `change` returns nothing: the editor's own command for the key then runs. */
  private apply(change: (state: EditorState) => TransactionSpec | undefined): boolean {
    const spec = change(this.view.state)
    if (spec) this.view.dispatch(spec, { scrollIntoView: true, userEvent: 'input' })
    return !!spec
  }

  /**
   * Moves the caret over marks to the next letter. The editor's own command for the key then deletes this letter.
   * Otherwise it would delete a mark, such as `**`.
   */
  private skipMarks(side: -1 | 1): void {
    const { state } = this.view
    const { head, empty } = state.selection.main
    const anchor = findNextLetter(state, side)
    if (empty && anchor !== head) this.view.dispatch({ selection: { anchor } })
  }

  private showFormats(state: EditorState): void {
    const next: TextFormats = {
      active: activeMarks(state),
      canMark: canMark(state),
      list: findListMarker(state)?.kind,
      hasSelection: !state.selection.main.empty,
    }
    if (JSON.stringify(next) !== JSON.stringify(this.formats.getState())) this.formats.setState(next, true)
  }
}

/** The text to save: without the placeholder, and without marks that were added for words not typed yet. */
const writtenText = (state: EditorState): string => state.changes(tidyMarks(state)).apply(state.doc).toString()
