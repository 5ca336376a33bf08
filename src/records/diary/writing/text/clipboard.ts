import type { EditorView } from '@codemirror/view'
import { copyMarkdown, MARKDOWN_TYPE } from './copyMarkdown'
import { fitPastedMarkdown, htmlToMarkdown } from './htmlToMarkdown'
import { selectedMarkdown } from './textMarks'

/** Copies or cuts the selected text. If nothing is selected, nothing happens, as in other text fields. */
export function copyText({ clipboardData, type }: ClipboardEvent, view: EditorView): boolean {
  const markdown = selectedMarkdown(view.state)
  if (!clipboardData || !markdown) return true
  copyMarkdown(clipboardData, markdown)
  if (type === 'cut') view.dispatch(view.state.replaceSelection(''), { scrollIntoView: true, userEvent: 'delete.cut' })
  return true
}

/** Passes the photos in `data` to `onPhotos`. Returns false if there are none. */
export function takePhotos(data: DataTransfer | null, onPhotos: (files: File[]) => void): boolean {
  const photos = Array.from(data?.files ?? []).filter(({ type }) => type.startsWith('image/'))
  if (photos.length) onPhotos(photos)
  return photos.length > 0
}

/** Pastes formatted text or photos. Returns false for plain text, which the editor pastes itself. */
export function pasteText(data: DataTransfer | null, view: EditorView, onPhotos: (files: File[]) => void): boolean {
  const html = data?.getData('text/html')
  const plain = data?.getData('text/plain')
  // Some apps copy a text together with a picture of it. Then the text is pasted, not the picture.
  if (!plain?.trim() && takePhotos(data, onPhotos)) return true
  const text = data?.getData(MARKDOWN_TYPE) || (html && htmlToMarkdown(html))
  if (!text) return false
  const { state } = view
  const caret = state.selection.main.from
  const before = state.sliceDoc(state.doc.lineAt(caret).from, caret)
  view.dispatch(state.replaceSelection(fitPastedMarkdown(before, text)), {
    scrollIntoView: true,
    userEvent: 'input.paste',
  })
  return true
}
