import type { ClipboardEvent } from 'react'
import { copyMarkdown } from '../writing/text/copyMarkdown'
import { htmlToMarkdown } from '../writing/text/htmlToMarkdown'

/** Copies the selected text of a diary. The browser would also copy the app's colours, and the buttons in the text. */
export function copySelection(event: ClipboardEvent<HTMLElement>): void {
  const range = document.getSelection()?.getRangeAt(0)
  const text = event.currentTarget
  if (event.defaultPrevented || !range || range.collapsed || !text.contains(range.commonAncestorContainer)) return
  let selected: Node = range.cloneContents()
  // If only a part of a bold word is selected, `strong` is an element around the selection.
  for (let node = range.commonAncestorContainer; node !== text; node = node.parentNode!)
    if (node instanceof Element) {
      const around = node.cloneNode()
      around.appendChild(selected)
      selected = around
    }
  const copy = document.createElement('div')
  copy.append(selected)
  copy.querySelectorAll('button').forEach((button) => button.remove())
  copyMarkdown(event.clipboardData, htmlToMarkdown(copy.innerHTML))
  event.preventDefault()
}
